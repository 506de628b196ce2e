/** Base of what stands for a handler of a plugin. Disabled ones are never registered. */
export class CoreSitePluginsBaseHandler {
  /** @param name Unique among all plugins. */
  constructor(readonly name: string) {}

  async isEnabled(): Promise<boolean> {
    return true;
  }
}

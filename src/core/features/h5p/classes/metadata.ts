/** The metadata settings of libraries. */
export class CoreH5PMetadata {
  /** In the form in which they are stored: JSON text with real booleans. */
  static boolifyAndEncodeSettings(settings: Record<string, unknown>): string {
    const flags = ['disable', 'disableExtraTitleField'].filter((name) => name in settings);
    return JSON.stringify({
      ...settings,
      ...Object.fromEntries(flags.map((name) => [name, [1, '1', true].includes(settings[name] as never)])),
    });
  }
}

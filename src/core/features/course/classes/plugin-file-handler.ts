import type { CorePluginFileHandler } from '@/core/services/plugin-file-delegate';

/**
 * Base for types of activities whose files have a revision number in their addresses, as in
 * "/mod_page/content/3/picture.png".
 */
export abstract class CoreCoursePluginFileHandlerBase implements CorePluginFileHandler {
  abstract name: string;
  abstract component: string;

  /** The file areas in which addresses have this number. */
  protected readonly areas: readonly string[] = ['content'];

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getComponentRevisionRegExp([, , area]: string[]): RegExp | undefined {
    return this.areas.includes(area) ? new RegExp(`/${this.component}/${area}/([0-9]+)/`) : undefined;
  }

  getComponentRevisionReplace([, , area]: string[]): string {
    return `/${this.component}/${area}/0/`;
  }
}

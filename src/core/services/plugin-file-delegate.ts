import { Injectable } from '@angular/core';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import { CoreError } from '@/core/classes/errors/error';
import type { FileEntry } from '@/core/services/file';
import { type CoreFileDownloadProgress, CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { pluginFileArgs } from './plugin-file-delegate/url-args';

export interface CorePluginFileDownloadableResult {
  downloadable: boolean;
  /** The reason why the file can't be downloaded, in the user's language. */
  reason?: string;
}

/** Handles the files of one component, or files of a certain kind. */
export interface CorePluginFileHandler extends CoreDelegateHandler {
  /** The component whose files are handled. Undefined when `shouldHandleFile` selects the files. */
  component?: string;
  shouldHandleFile?(file: CoreWSFile): boolean;
  /**
   * A regular expression whose first group matches the revision number in the address.
   *
   * @param args The parts of the address after "/pluginfile.php/".
   */
  getComponentRevisionRegExp?(args: string[]): RegExp | undefined;
  /** The text that replaces the match, to get an address without revision number. */
  getComponentRevisionReplace?(args: string[]): string;
  /** The file to download in place of the given one. */
  getDownloadableFile?(file: CoreWSFile, siteId?: string): Promise<CoreWSFile>;
  getDownloadableFilesFromHTML?(container: HTMLElement): string[];
  /** The size of the download, in bytes. */
  getFileSize?(file: CoreWSFile, siteId?: string): Promise<number>;
  isFileDownloadable?(file: CoreWSFile, siteId?: string): Promise<CorePluginFileDownloadableResult>;
  treatDownloadedFile?(
    fileUrl: string,
    file: FileEntry,
    siteId?: string,
    onProgress?: (event: CoreFileDownloadProgress) => void,
  ): Promise<void>;
  fileDeleted?(fileUrl: string, path: string, siteId?: string): Promise<void>;
}

/** Calls the handlers of features that know more about some files. */
@Injectable({ providedIn: 'root' })
export class CorePluginFileDelegateService extends CoreDelegate<CorePluginFileHandler> {
  protected override featurePrefix = 'CorePluginFileDelegate_';

  constructor() {
    super('CorePluginFileDelegate');
  }

  /** @param args The parts of the address after "/pluginfile.php/". */
  getComponentRevisionRegExp(args: string[]): RegExp | undefined {
    return this.getRevisionHandler(args)?.getComponentRevisionRegExp?.(args);
  }

  removeRevisionFromUrl(url: string, args: string[]): string {
    const handler = this.getRevisionHandler(args);
    const pattern = handler?.getComponentRevisionRegExp?.(args);
    const replacement = handler?.getComponentRevisionReplace?.(args);
    return pattern && replacement !== undefined ? url.replace(pattern, replacement) : url;
  }

  /** The file that has to be downloaded for a given one. Rejects when it can't be downloaded. */
  async getDownloadableFile(file: CoreWSFile, siteId?: string): Promise<CoreWSFile> {
    const handler = this.getHandlerForFile(file);
    const { downloadable = true, reason } = (await handler?.isFileDownloadable?.(file, siteId)) ?? {};
    if (!downloadable) throw new CoreError(reason || Translate.instant('core.notdownloadable'));
    return (await handler?.getDownloadableFile?.(file, siteId)) ?? file;
  }

  /** Files in HTML that only a handler can find. */
  getDownloadableFilesFromHTML(container: HTMLElement): string[] {
    return Object.values(this.enabledHandlers).flatMap(
      (handler) => handler.getDownloadableFilesFromHTML?.(container) ?? [],
    );
  }

  /** The size of the download, in bytes; 0 when it isn't known. */
  async getFileSize(file: CoreWSFile, siteId?: string): Promise<number> {
    return (await this.findSize(file, siteId)) ?? 0;
  }

  /** The size of several files, and whether it includes all of them. */
  async getFilesDownloadSize(files: CoreWSFile[], siteId?: string): Promise<{ size: number; total: boolean }> {
    const site = siteId || CoreSites.getCurrentSiteId();
    const sizes = await Promise.all(files.map((file) => this.findSize(file, site)));
    return { size: sizes.reduce<number>((sum, size) => sum + (size ?? 0), 0), total: !sizes.includes(undefined) };
  }

  /** Calls the handler of a file after the download. */
  async treatDownloadedFile(
    fileUrl: string,
    file: FileEntry,
    siteId?: string,
    onProgress?: (event: CoreFileDownloadProgress) => void,
  ): Promise<void> {
    await this.getHandlerForFile({ fileurl: fileUrl })?.treatDownloadedFile?.(fileUrl, file, siteId, onProgress);
  }

  async fileDeleted(fileUrl: string, path: string, siteId?: string): Promise<void> {
    await this.getHandlerForFile({ fileurl: fileUrl })?.fileDeleted?.(fileUrl, path, siteId);
  }

  private async findSize(file: CoreWSFile, siteId?: string): Promise<number | undefined> {
    const handler = this.getHandlerForFile(file);
    const { downloadable = true } = (await handler?.isFileDownloadable?.(file, siteId)) ?? {};
    // nothing is going to be downloaded
    if (!downloadable) return 0;
    if (handler?.getFileSize) return (await handler.getFileSize(file, siteId)) || undefined;
    // an empty file has the size 0, which isn't the same as an unknown size
    return file.filesize ?? undefined;
  }

  /**
   * The handler for the revision of an address. Disabled handlers are also used, as the names of stored files must not
   * depend on the current site.
   */
  private getRevisionHandler([, component]: string[]): CorePluginFileHandler | undefined {
    return Object.values(this.handlers).find((handler) => handler.component === component);
  }

  /** The handler for a file. One that selects its files is preferred to the one for their component. */
  private getHandlerForFile(file: CoreWSFile): CorePluginFileHandler | undefined {
    const handlers = Object.values(this.enabledHandlers);
    const component = pluginFileArgs(CoreFileHelper.getFileUrl(file))?.[1];
    return (
      handlers.find((handler) => handler.shouldHandleFile?.(file)) ??
      handlers.find((handler) => handler.component && handler.component === component)
    );
  }
}

export const CorePluginFileDelegate = makeSingletonProxy(CorePluginFileDelegateService);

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
  /** Why not, in the user's language. */
  reason?: string;
}

/** Treats the files of one component, or of one kind, in a way of their own. */
export interface CorePluginFileHandler extends CoreDelegateHandler {
  /** The component whose file URLs it treats. Absent when `shouldHandleFile` picks the files. */
  component?: string;
  shouldHandleFile?(file: CoreWSFile): boolean;
  /**
   * An expression whose first group is the revision number in the URL.
   *
   * @param args What follows "/pluginfile.php/" in the URL, split at "/".
   */
  getComponentRevisionRegExp?(args: string[]): RegExp | undefined;
  /** What to put in the place of the matched text to get the URL without revision. */
  getComponentRevisionReplace?(args: string[]): string;
  /** The file to download instead. */
  getDownloadableFile?(file: CoreWSFile, siteId?: string): Promise<CoreWSFile>;
  getDownloadableFilesFromHTML?(container: HTMLElement): string[];
  /** Size of what will be downloaded, in bytes. */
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

/** Asks the features that know more about a file than its URL says. */
@Injectable({ providedIn: 'root' })
export class CorePluginFileDelegateService extends CoreDelegate<CorePluginFileHandler> {
  protected override featurePrefix = 'CorePluginFileDelegate_';

  constructor() {
    super('CorePluginFileDelegate');
  }

  /** @param args What follows "/pluginfile.php/" in a URL, split at "/". */
  getComponentRevisionRegExp(args: string[]): RegExp | undefined {
    return this.getRevisionHandler(args)?.getComponentRevisionRegExp?.(args);
  }

  removeRevisionFromUrl(url: string, args: string[]): string {
    const handler = this.getRevisionHandler(args);
    const pattern = handler?.getComponentRevisionRegExp?.(args);
    const replacement = handler?.getComponentRevisionReplace?.(args);
    return pattern && replacement !== undefined ? url.replace(pattern, replacement) : url;
  }

  /** The file to download when somebody asks for a file. Rejects when it must not be downloaded. */
  async getDownloadableFile(file: CoreWSFile, siteId?: string): Promise<CoreWSFile> {
    const handler = this.getHandlerForFile(file);
    const { downloadable = true, reason } = await handler?.isFileDownloadable?.(file, siteId) ?? {};
    if (!downloadable) throw new CoreError(reason || Translate.instant('core.notdownloadable'));
    return await handler?.getDownloadableFile?.(file, siteId) ?? file;
  }

  /** The files that HTML refers to in ways that only a handler knows. */
  getDownloadableFilesFromHTML(container: HTMLElement): string[] {
    return Object.values(this.enabledHandlers).flatMap((handler) => handler.getDownloadableFilesFromHTML?.(container) ?? []);
  }

  /** Size of what will be downloaded, in bytes; 0 when unknown. */
  async getFileSize(file: CoreWSFile, siteId?: string): Promise<number> {
    return await this.findSize(file, siteId) ?? 0;
  }

  /** The size of several files, and whether it counts all of them. */
  async getFilesDownloadSize(files: CoreWSFile[], siteId?: string): Promise<{ size: number; total: boolean }> {
    const site = siteId || CoreSites.getCurrentSiteId();
    const sizes = await Promise.all(files.map((file) => this.findSize(file, site)));
    return { size: sizes.reduce<number>((sum, size) => sum + (size ?? 0), 0), total: !sizes.includes(undefined) };
  }

  /** Lets the handler of a file process it after the download. */
  async treatDownloadedFile(
    fileUrl: string, file: FileEntry, siteId?: string, onProgress?: (event: CoreFileDownloadProgress) => void,
  ): Promise<void> {
    await this.getHandlerForFile({ fileurl: fileUrl })?.treatDownloadedFile?.(fileUrl, file, siteId, onProgress);
  }

  async fileDeleted(fileUrl: string, path: string, siteId?: string): Promise<void> {
    await this.getHandlerForFile({ fileurl: fileUrl })?.fileDeleted?.(fileUrl, path, siteId);
  }

  private async findSize(file: CoreWSFile, siteId?: string): Promise<number | undefined> {
    const handler = this.getHandlerForFile(file);
    const { downloadable = true } = await handler?.isFileDownloadable?.(file, siteId) ?? {};
    if (!downloadable) return 0; // nothing will come
    if (handler?.getFileSize) return await handler.getFileSize(file, siteId) || undefined;
    return file.filesize ?? undefined; // 0 is a size, too
  }

  /** Disabled handlers count, too: the name of a stored file must not depend on which site is in use. */
  private getRevisionHandler([, component]: string[]): CorePluginFileHandler | undefined {
    return Object.values(this.handlers).find((handler) => handler.component === component);
  }

  /** A handler that picks its files knows more of them than the one of their component. */
  private getHandlerForFile(file: CoreWSFile): CorePluginFileHandler | undefined {
    const handlers = Object.values(this.enabledHandlers);
    const component = pluginFileArgs(CoreFileHelper.getFileUrl(file))?.[1];
    return handlers.find((handler) => handler.shouldHandleFile?.(file))
      ?? handlers.find((handler) => handler.component && handler.component === component);
  }
}

export const CorePluginFileDelegate = makeSingletonProxy(CorePluginFileDelegateService);

import { inject, Injectable } from '@angular/core';
import { FILE_STORE, localUrls } from '@/device';
import {
  FileError,
  FileErrorCode,
  type FolderItem,
  TEMPORARY_FOLDER,
  type UnzipOptions,
} from '@/device/files/file-store';
import { pathParts } from '@/device/files/paths';
import { makeSingletonProxy } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { type FileEntry, fileEntry } from './file/entry';
import { explained } from './file/explain';
import { freeName } from './file/names';

export type { FileEntry } from './file/entry';

/** The form in which `readFile` answers the content. */
export enum CoreFileFormat {
  TEXT = 0,
  /** Parsed. */
  JSON = 4,
}

export interface CoreFileMetadata {
  /** In bytes. */
  size: number;
  modificationTime: Date;
}

export interface CoreFileProgressEvent {
  loaded: number;
  total?: number;
}

export type CoreFileProgress = (event: CoreFileProgressEvent) => void;

/**
 * Reads and writes files on the device. Paths are relative to the base folder, except in methods with "external" in
 * their names.
 */
@Injectable({ providedIn: 'root' })
export class CoreFileProvider {
  /** This folder is emptied at each start. */
  static readonly TMPFOLDER = TEMPORARY_FOLDER;
  static readonly SITESFOLDER = 'sites';

  private readonly files = explained(inject(FILE_STORE));

  isAvailable(): boolean {
    return true;
  }

  /** Whether the files are in the browser's own storage. */
  usesHTMLAPI(): boolean {
    return true;
  }

  async getBasePath(): Promise<string> {
    return this.getBasePathInstant();
  }

  getBasePathInstant(): string {
    return localUrls.toUrl('');
  }

  /** The path relative to the base folder. Empty for an address outside of it. */
  removeBasePath(url: string): string {
    return localUrls.toPath(url) ?? '';
  }

  getSiteFolder(siteId: string): string {
    return `${CoreFileProvider.SITESFOLDER}/${siteId}`;
  }

  /** The address of the files that belong to the app itself. */
  getWWWPath(): string {
    return new URL('.', document.baseURI).href;
  }

  getWWWAbsolutePath(): string {
    return new URL('.', document.baseURI).pathname;
  }

  getFileAndDirectoryFromPath(path: string): { directory: string; name: string } {
    const slash = path.lastIndexOf('/');
    return { directory: path.slice(0, Math.max(slash, 0)), name: path.slice(slash + 1) };
  }

  /** Rejects when there is no such file. */
  async getFile(path: string): Promise<FileEntry> {
    return this.getEntry(path, false);
  }

  async getDir(path: string): Promise<FileEntry> {
    return this.getEntry(path, true);
  }

  async getExternalFile(pathOrUrl: string): Promise<FileEntry> {
    return this.getEntry(this.toPath(pathOrUrl), false);
  }

  async getDirectoryContents(path: string): Promise<FileEntry[]> {
    const items = await this.files.list(path);
    return items.map(({ name, folder }) => this.entry(CorePath.concatenatePaths(path, name), folder));
  }

  async getMetadata(entry: FileEntry): Promise<CoreFileMetadata> {
    const { size, modified } = await this.files.stat(this.toPath(entry.toURL()));
    return { size, modificationTime: new Date(modified) };
  }

  /** The name, size and type of a file. Its content is only read when it is used. */
  async getFileObjectFromFileEntry(entry: FileEntry): Promise<File> {
    return this.files.read(this.toPath(entry.toURL()));
  }

  getFileName(file: CoreFileEntry): string | undefined {
    return ('name' in file && file.name) || ('filename' in file && file.filename) || undefined;
  }

  async getFileSize(path: string): Promise<number> {
    return (await this.files.stat(path)).size;
  }

  async getDirectorySize(path: string): Promise<number> {
    return this.files.size(path);
  }

  async calculateFreeSpace(): Promise<number> {
    return this.files.freeSpace();
  }

  async readFile(path: string, format?: CoreFileFormat.TEXT): Promise<string>;
  async readFile<T>(path: string, format: CoreFileFormat.JSON): Promise<T>;
  async readFile(path: string, format = CoreFileFormat.TEXT): Promise<unknown> {
    const text = await (await this.files.read(path)).text();
    return format === CoreFileFormat.JSON ? JSON.parse(text) : text;
  }

  async writeFile(path: string, data: Blob | string, append = false): Promise<FileEntry> {
    await this.files.write(path, data, append);
    return this.entry(path);
  }

  /** Stores a file that was chosen in the browser's dialog. */
  async writeFileDataInFile(file: Blob, path: string, onProgress?: CoreFileProgress): Promise<FileEntry> {
    await this.files.write(path, file, false, (loaded, total) => onProgress?.({ loaded, total }));
    return this.entry(path);
  }

  async createDir(path: string): Promise<FileEntry> {
    await this.files.makeFolder(path);
    return this.entry(path, true);
  }

  async removeFile(path: string): Promise<void> {
    await this.files.delete(path);
  }

  async removeDir(path: string): Promise<void> {
    await this.files.delete(path);
  }

  async removeFileByFileEntry(entry: FileEntry): Promise<void> {
    await this.files.delete(this.toPath(entry.toURL()));
  }

  async removeExternalFile(pathOrUrl: string): Promise<void> {
    await this.files.delete(this.toPath(pathOrUrl));
  }

  /** Deletes everything in a folder except these files. */
  async removeUnusedFiles(folder: string, files: CoreFileEntry[]): Promise<void> {
    const used = new Set(files.map((file) => ('toURL' in file ? this.toPath(file.toURL()) : undefined)));
    const entries = await this.getDirectoryContents(folder).catch((error: unknown) => {
      if (isNotFound(error)) return [];
      throw error;
    });
    await Promise.all(
      entries.filter((entry) => !used.has(entry.fullPath)).map((entry) => this.files.delete(entry.fullPath)),
    );
  }

  async moveFile(from: string, to: string): Promise<FileEntry> {
    await this.files.move(from, to);
    return this.entry(to);
  }

  /** Moves a folder to the place of another one, whose files are deleted. */
  async replaceDir(from: string, to: string): Promise<FileEntry> {
    await this.files.replace(from, to);
    return this.entry(to, true);
  }

  /** @param from Local URL of the file. */
  async copyFile(from: string, to: string): Promise<FileEntry> {
    await this.files.copy(this.toPath(from), to);
    return this.entry(to);
  }

  async moveExternalFile(from: string, to: string): Promise<FileEntry> {
    return this.moveFile(this.toPath(from), to);
  }

  async copyExternalFile(from: string, to: string): Promise<FileEntry> {
    return this.copyFile(from, to);
  }

  /**
   * Answers the name if it is free in the folder. Otherwise, a similar one that is.
   *
   * @param defaultExtension The extension for a name without one.
   */
  async getUniqueNameInFolder(folder: string, fileName: string, defaultExtension?: string): Promise<string> {
    const items = await this.files.list(folder).catch((error: unknown): FolderItem[] => {
      if (isNotFound(error)) return [];
      throw error;
    });
    const name = defaultExtension && !/.\.[^.]+$/.test(fileName) ? `${fileName}.${defaultExtension}` : fileName;
    return freeName(Object.fromEntries(items.map((item) => [item.name.toLowerCase(), true])), name);
  }

  /** @param usedNames An object whose keys are the used names, in lower case. */
  calculateUniqueName(usedNames: Record<string, unknown>, fileName: string): string {
    return freeName(usedNames, fileName);
  }

  /** Whether the file belongs to the app, so that it can be deleted after use. */
  isFileInAppFolder(pathOrUrl: string): boolean {
    return !hasScheme(pathOrUrl) || localUrls.toPath(pathOrUrl) !== undefined;
  }

  async unzipFile(
    pathOrUrl: string,
    folder: string,
    onProgress?: CoreFileProgress,
    options?: UnzipOptions,
  ): Promise<void> {
    await this.files.unzip(this.toPath(pathOrUrl), folder, (loaded, total) => onProgress?.({ loaded, total }), options);
  }

  /** An address that pages, frames and styles can load. Those of files on the device can be used unchanged. */
  convertFileSrc(url: string): string {
    return url;
  }

  async clearTmpFolder(): Promise<void> {
    await this.files.delete(CoreFileProvider.TMPFOLDER).catch((error: unknown) => {
      if (!isNotFound(error)) throw error;
    });
  }

  private async getEntry(path: string, folder: boolean): Promise<FileEntry> {
    const stat = await this.files.stat(path);
    if (stat.folder !== folder)
      throw new FileError(FileErrorCode.WRONG_KIND, `"${path}" is a ${folder ? 'file' : 'folder'}.`);
    return this.entry(path, folder);
  }

  private entry(path: string, folder = false): FileEntry {
    return fileEntry(this.files, pathParts(path).join('/'), folder);
  }

  private toPath(pathOrUrl: string): string {
    if (!hasScheme(pathOrUrl)) return pathOrUrl;
    const path = localUrls.toPath(pathOrUrl);
    if (path === undefined) throw new FileError(FileErrorCode.NOT_FOUND, `"${pathOrUrl}" is no file of the device.`);
    return path;
  }
}

/** Whether an operation failed because the file or folder doesn't exist. */
export function isNotFound(error: unknown): boolean {
  return (error as { code?: unknown } | undefined)?.code === FileErrorCode.NOT_FOUND;
}

function hasScheme(text: string): boolean {
  return /^[a-z][a-z\d+.-]*:/i.test(text);
}

export const CoreFile = makeSingletonProxy(CoreFileProvider);

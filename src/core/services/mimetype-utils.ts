import { Injectable } from '@angular/core';
import { CoreFile } from '@/core/services/file';
import { type CoreFileEntry, CoreFileHelper } from '@/core/services/file-helper';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreUrl } from '@/core/singletons/url';
import { fileIcon, FOLDER_ICON } from './mimetype-utils/icons';
import { FILE_GROUPS, FILE_TYPES, type FileKind, type FileType } from './mimetype-utils/types';

/** Functions for types of files. Extensions are written without the dot. */
@Injectable({ providedIn: 'root' })
export class CoreMimetypeUtilsProvider {
  private readonly byMimetype = new Map(FILE_TYPES.map((type) => [type.mimetype.toLowerCase(), type]));
  private readonly byExtension = new Map(
    [...FILE_TYPES].reverse().flatMap((type) => type.extensions.map((extension) => [extension, type])),
  );

  getMimeType(extension?: string): string | undefined {
    return this.findByExtension(extension)?.mimetype;
  }

  /** The extension for a MIME type. If there are several, the address is used to choose one. */
  getExtension(mimetype: string, url?: string): string | undefined {
    const extensions = this.getExtensions(mimetype);
    const guess = url && this.guessExtensionFromUrl(url);
    return guess && extensions.includes(guess) ? guess : extensions[0];
  }

  getExtensions(mimetype: string): string[] {
    return this.findByMimetype(mimetype)?.extensions ?? [];
  }

  /** The extension of a file name, path or URL, in lower case. */
  getFileExtension(name: string): string | undefined {
    if (/^[a-z][a-z\d+.-]*:\/\//i.test(name)) return this.guessExtensionFromUrl(name);
    return /[^/]\.([\w-]+)$/.exec(name)?.[1].toLowerCase();
  }

  guessExtensionFromUrl(url: string): string | undefined {
    const parts = CoreUrl.parse(url);
    const path = parts ? (parts.path ?? '') : url.replace(/[?#].*$/s, '');
    return this.getFileExtension(path.slice(path.lastIndexOf('/') + 1));
  }

  removeExtension(name: string): string {
    return name.replace(/([^/])\.[\w-]+$/, '$1');
  }

  isExtensionInGroup(extension: string | undefined, groups: string[]): boolean {
    const name = normalise(extension);
    return groups.some((group) => this.getGroupMimeInfo(group, 'extensions')?.includes(name));
  }

  /** The members of a group of types. Undefined if there is no such group. */
  getGroupMimeInfo(group: string, field: 'extensions' | 'mimetypes'): string[] | undefined {
    if (!Object.hasOwn(FILE_GROUPS, group)) return undefined;
    const members = FILE_GROUPS[group];
    const types = FILE_TYPES.filter(({ kind, extensions }) =>
      typeof members === 'string' ? kind === members : extensions.some((extension) => members.includes(extension)),
    );
    if (field === 'mimetypes') return types.map((type) => type.mimetype);
    return typeof members === 'string' ? [...new Set(types.flatMap((type) => type.extensions))] : members;
  }

  getTranslatedGroupName(group: string): string {
    const key = `core.filegroup.${group}`;
    const name = Translate.instant(key);
    return name === key ? group : name;
  }

  /** The name of a type for the user. */
  getMimetypeDescription(file: string | CoreFileEntry): string {
    const type = typeof file === 'string' ? this.findByMimetype(file) : this.findByFile(file);
    const kind = type?.kind ?? (typeof file === 'string' ? this.guessKind(file) : 'unknown');
    return Translate.instant(`core.filetype.${kind}`, { $a: type?.extensions[0].toUpperCase() ?? '' });
  }

  getFileIcon(name: string): string {
    return fileIcon(this.findByExtension(this.getFileExtension(name))?.kind ?? 'unknown');
  }

  getMimetypeIcon(mimetype: string): string {
    return fileIcon(this.guessKind(mimetype));
  }

  /** @param type A kind of file, such as "unknown" or "html". */
  getFileIconForType(type: string): string {
    return fileIcon(FILE_TYPES.some(({ kind }) => kind === type) ? (type as FileKind) : 'unknown');
  }

  getFolderIcon(): string {
    return FOLDER_ICON;
  }

  /** Whether files of this type can be played while they are loading. */
  isStreamedMimetype(mimetype: string): boolean {
    return ['audio', 'video'].includes(this.guessKind(mimetype));
  }

  canBeEmbedded(extension?: string): boolean {
    return this.isExtensionInGroup(extension, ['web_image', 'web_audio', 'web_video']);
  }

  /**
   * HTML that shows a file in a page. Empty for files that can't be shown.
   *
   * @param source The address of the file; that in its record by default.
   */
  getEmbeddedHtml(file: CoreFileEntry, source?: string): string {
    const name = CoreFile.getFileName(file) ?? '';
    const url = source ?? ('toURL' in file ? file.toURL() : CoreFileHelper.getFileUrl(file));
    const extension = this.getFileExtension(name) ?? this.findByFile(file)?.extensions[0];
    const [src, title] = [url, name].map((text) => CoreTextUtils.escapeHTML(text));
    if (this.isExtensionInGroup(extension, ['web_image'])) return `<img src="${src}" alt="${title}">`;
    if (this.isExtensionInGroup(extension, ['web_audio']))
      return `<audio controls src="${src}" title="${title}"></audio>`;
    if (this.isExtensionInGroup(extension, ['web_video']))
      return `<video controls playsinline src="${src}" title="${title}"></video>`;
    return '';
  }

  private findByExtension(extension?: string): FileType | undefined {
    return this.byExtension.get(normalise(extension));
  }

  private findByMimetype(mimetype: string): FileType | undefined {
    return this.byMimetype.get(mimetype.split(';')[0].trim().toLowerCase());
  }

  private findByFile(file: CoreFileEntry): FileType | undefined {
    const type = 'mimetype' in file && file.mimetype ? this.findByMimetype(file.mimetype) : undefined;
    return type ?? this.findByExtension(this.getFileExtension(CoreFile.getFileName(file) ?? ''));
  }

  /** The probable kind of a type that isn't in the tables. */
  private guessKind(mimetype: string): FileKind {
    const family = mimetype.split('/')[0].toLowerCase();
    return (
      this.findByMimetype(mimetype)?.kind ??
      (['audio', 'image', 'text', 'video'].includes(family) ? (family as FileKind) : 'unknown')
    );
  }
}

function normalise(extension = ''): string {
  return extension.replace(/^\./, '').toLowerCase();
}

export const CoreMimetypeUtils = makeSingletonProxy(CoreMimetypeUtilsProvider);

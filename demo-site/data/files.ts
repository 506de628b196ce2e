import { FILE_PATH } from '@/protocol';
import { SiteRefusal } from '../refusal';
import { filterTexts } from '../text-filter';
import { addCourseFiles } from './course-files';
import { addMedia } from './media';
import { addPrivateFiles } from './private-files';
import { fullName, type SiteUser, users } from './users';

/** A stored file. */
export interface SiteFile {
  /** The path has the form "/context/component/area/item/name". */
  path: string;
  content: Blob;
  modified: number;
}

const TYPES: Record<string, string> = {
  css: 'text/css',
  html: 'text/html',
  js: 'text/javascript',
  json: 'application/json',
  txt: 'text/plain',
  gif: 'image/gif',
  jpg: 'image/jpeg',
  png: 'image/png',
  svg: 'image/svg+xml',
  mp3: 'audio/mpeg',
  mp4: 'video/mp4',
  pdf: 'application/pdf',
  zip: 'application/zip',
};

class StoredFile implements SiteFile {
  readonly modified = Math.floor(Date.now() / 1000);
  private blob?: Blob;

  constructor(
    readonly path: string,
    private readonly source: Blob | string,
  ) {}

  /**
   * Only created when it is needed, as a site has many files and a test only uses a few. Texts that are written in
   * several languages are sent in that of the reader, here always English.
   */
  get content(): Blob {
    const { path, source } = this;
    const type = TYPES[path.slice(path.lastIndexOf('.') + 1)] ?? 'application/octet-stream';
    const sent = path.endsWith('/index.html') ? (filterTexts('', source, 'en') as typeof source) : source;
    this.blob ??= typeof sent === 'string' || !sent.type ? new Blob([sent], { type }) : sent;
    return this.blob;
  }
}

/** The files of a site by path. */
export class SiteFiles {
  private readonly files = new Map<string, SiteFile>();

  /** Stores a file. If the content has no type, it is derived from the file name. */
  add(path: string, content: Blob | string): SiteFile {
    const file = new StoredFile(path, content);
    this.files.set(path, file);
    return file;
  }

  get(path: string): SiteFile | undefined {
    return this.files.get(path);
  }

  /** All files of an area. Areas have paths such as "/12/mod_folder/content/0/". */
  list(area: string): SiteFile[] {
    return [...this.files.values()].filter(({ path }) => path.startsWith(area));
  }

  delete(path: string): boolean {
    return this.files.delete(path);
  }

  /** Replaces the files of an area by those that a user has uploaded. */
  takeDraft(user: SiteUser, itemId: number, area: string): SiteFile[] {
    const draft = draftArea(user, itemId);
    this.list(area).forEach(({ path }) => this.delete(path));
    return this.list(draft).map(({ path, content }) => this.add(area + path.slice(draft.length), content));
  }

  /** The description of a file in web service answers. */
  describe(path: string, fileUrl: (path: string) => string) {
    const file = this.files.get(path);
    if (!file) throw new SiteRefusal('filenotfound', `There is no file ${path}`);

    const [, , , , itemOrName, ...rest] = path.split('/');
    return {
      filename: rest.at(-1) ?? itemOrName,
      filepath: rest.length > 1 ? `/${rest.slice(0, -1).join('/')}/` : '/',
      filesize: file.content.size,
      fileurl: fileUrl(path),
      timemodified: file.modified,
      mimetype: file.content.type,
      isexternalfile: false,
    };
  }
}

const POLICY_FILE = '/1/core/policy/0/policy.html';

/** Path of the site policy. */
export const POLICY_PATH = FILE_PATH + POLICY_FILE;

export function files(): SiteFiles {
  const all = new SiteFiles();
  users().forEach((user) => all.add(picturePath(user), portrait(user)));
  addCourseFiles(all);
  all.add(
    POLICY_FILE,
    '<!doctype html><title>Site policy</title><style>body { font: 16px/1.5 system-ui, sans-serif }' +
      '@media (prefers-color-scheme: dark) { body { color: #e6e7ee; background: #1d1f27 } }</style><h1>Site policy</h1>' +
      "<p>Be kind. Write what you would say to each other's face. Your marks are yours, and nobody else sees them.</p>",
  );
  addMedia(all);
  addPrivateFiles(all, users());
  return all;
}

export const picturePath = ({ id, pictureFile = 'f1.svg' }: SiteUser): string => `/${id}/user/icon/0/${pictureFile}`;

/** Path of a user's uploads until they are used for something. */
export const draftArea = ({ id }: SiteUser, itemId: number): string => `/${id}/user/draft/${itemId}/`;

/** A picture for a user: the initials on a colour that belongs to the user. */
export function portrait(user: SiteUser): string {
  const name = fullName(user);
  const initials = name
    .split(' ')
    .map((part) => part[0])
    .join('')
    .slice(0, 2);
  const hue = [...name].reduce((sum, letter) => sum + letter.charCodeAt(0) * 7, 0) % 360;
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><rect width="96" height="96" fill="hsl(${hue} 45% 42%)"/>` +
    `<text x="48" y="61" font-family="sans-serif" font-size="36" fill="#fff" text-anchor="middle">${initials}</text></svg>`
  );
}

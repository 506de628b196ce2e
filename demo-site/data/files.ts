import { SiteRefusal } from '../refusal';
import { fullName, type SiteUser, users } from './users';

/** A stored file. */
export interface SiteFile {
  /** "/context/component/area/item/name". */
  path: string;
  content: Blob;
  modified: number;
}

const TYPES: Record<string, string> = {
  css: 'text/css', html: 'text/html', js: 'text/javascript', json: 'application/json', txt: 'text/plain',
  gif: 'image/gif', jpg: 'image/jpeg', png: 'image/png', svg: 'image/svg+xml', mp3: 'audio/mpeg', mp4: 'video/mp4',
  pdf: 'application/pdf', zip: 'application/zip',
};

/** The site's files by path. */
export class SiteFiles {
  private readonly files = new Map<string, SiteFile>();

  /** Stores a file. Its type follows from its name unless the content brings one. */
  add(path: string, content: Blob | string): SiteFile {
    const type = TYPES[path.slice(path.lastIndexOf('.') + 1)] ?? 'application/octet-stream';
    const blob = typeof content === 'string' || !content.type ? new Blob([content], { type }) : content;
    const file = { path, content: blob, modified: Math.floor(Date.now() / 1000) };
    this.files.set(path, file);
    return file;
  }

  get(path: string): SiteFile | undefined {
    return this.files.get(path);
  }

  /** The files of an area, as "/12/mod_folder/content/0/". */
  list(area: string): SiteFile[] {
    return [...this.files.values()].filter(({ path }) => path.startsWith(area));
  }

  delete(path: string): boolean {
    return this.files.delete(path);
  }

  /** How answers describe a file. */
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

export function files(): SiteFiles {
  const all = new SiteFiles();
  users().forEach((user) => all.add(picturePath(user), portrait(user)));
  COURSE_PICTURES.forEach((colours, index) => all.add(`/${index + 20}/course/overviewfiles/picture.svg`, picture(colours)));
  all.add('/1/core/policy/0/policy.html', '<!doctype html><title>Site policy</title><h1>Site policy</h1>'
    + '<p>Be kind. Write what you would say to each other\'s face. Your marks are yours, and nobody else sees them.</p>');
  return all;
}

export const picturePath = ({ id }: SiteUser): string => `/${id}/user/icon/0/f1.svg`;

/** Where a user's uploads wait until something is made of them. */
export const draftArea = ({ id }: SiteUser, itemId: number): string => `/${id}/user/draft/${itemId}/`;

/** A portrait without a face: the initials on a colour of their own. */
export function portrait(user: SiteUser): string {
  const name = fullName(user);
  const initials = name.split(' ').map((part) => part[0]).join('').slice(0, 2);
  const hue = [...name].reduce((sum, letter) => sum + letter.charCodeAt(0) * 7, 0) % 360;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><rect width="96" height="96" fill="hsl(${hue} 45% 42%)"/>`
    + `<text x="48" y="61" font-family="sans-serif" font-size="36" fill="#fff" text-anchor="middle">${initials}</text></svg>`;
}

const COURSE_PICTURES = [
  ['#2b388f', '#7b8ae0', '<circle cx="300" cy="70" r="52"/><circle cx="120" cy="200" r="110"/>'],
  ['#0f6b5c', '#62c2a8', '<path d="M0 200 120 90 230 180 330 60 400 130V225H0z"/>'],
  ['#9a3b1f', '#eaa063', '<rect x="60" y="50" width="90" height="175"/><rect x="190" y="95" width="90" height="130"/>'],
];

function picture([from, to, shape]: string[]): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 225">
    <linearGradient id="g" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>
    <rect width="400" height="225" fill="url(#g)"/><g fill="#fff" fill-opacity=".2">${shape}</g></svg>`;
}

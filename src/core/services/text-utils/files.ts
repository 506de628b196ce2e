import type { CoreWSExternalFile } from '@/core/services/ws/types';
import { AREA_FILES_PLACEHOLDER, FILE_PATH, TOKEN_FILE_PATH } from '@/protocol';
import { decodeURIComponent, escapeForRegex } from './texts';

type Files = readonly CoreWSExternalFile[] | undefined;

/** The common first part of the addresses of all files in an area, without a slash at the end. */
function areaUrl(files: Files): string | undefined {
  const [file] = files ?? [];
  if (!file?.fileurl) return undefined;

  const depth = (file.filepath ?? '/').split('/').filter((folder) => !!folder).length + 1;
  return file.fileurl
    .replace(/[?#].*$/s, '')
    .split('/')
    .slice(0, -depth)
    .join('/');
}

/** Replaces the site's placeholder in a text by the address of the files. */
export function replacePluginfileUrls(text: string, files?: Files): string {
  const url = areaUrl(files);
  return url && text ? text.replaceAll(AREA_FILES_PLACEHOLDER, () => url) : text;
}

/** Replaces the address of the files by the placeholder, before the text is sent to the site. */
export function restorePluginfileUrls(text: string, files?: Files): string {
  const url = areaUrl(files);
  if (!url || !text) return text;
  const pattern = forms(url).map(escapeForRegex).join('|');
  return text.replace(new RegExp(`(?:${pattern})(?=/)`, 'g'), AREA_FILES_PLACEHOLDER);
}

/** The address of a file, also as it is after somebody has moved or copied the file in a text. */
const forms = (url: string): string[] => [url, url.replace(TOKEN_FILE_PATH, FILE_PATH)];

/** Finds the addresses of files in the user's draft area, with the path of each file there. */
function draftFiles(siteUrl: string, html: string): { url: string; path: string }[] {
  const pattern = new RegExp(
    `${escapeForRegex(siteUrl.replace(/\/$/, ''))}/draftfile\\.php/\\d+/user/draft/\\d+/([^'"\\s<>?#]+)`,
    'g',
  );
  return [...html.matchAll(pattern)].map(([url, path]) => ({ url, path: decodeURIComponent(path) }));
}

function pathOf(file: CoreWSExternalFile): string {
  return `${file.filepath ?? '/'}${file.filename}`.replace(/^\//, '');
}

/** Replaces addresses in the user's draft area by those of the files. */
export function replaceDraftfileUrls(
  siteUrl: string,
  text: string,
  files: readonly CoreWSExternalFile[],
): { text: string } {
  for (const { url, path } of draftFiles(siteUrl, text)) {
    const file = files.find((candidate) => pathOf(candidate) === path);
    if (file) text = text.replaceAll(url, () => file.fileurl);
  }
  return { text };
}

/** Restores the addresses in the draft area, which are taken from the question's HTML. */
export function restoreDraftfileUrls(
  siteUrl: string,
  text: string,
  questionHtml: string,
  files: readonly CoreWSExternalFile[],
): string {
  for (const { url, path } of draftFiles(siteUrl, questionHtml)) {
    const file = files.find((candidate) => pathOf(candidate) === path);
    for (const address of file ? forms(file.fileurl) : []) text = text.replaceAll(address, () => url);
  }
  return text;
}

import type { CoreWSExternalFile } from '@/core/services/ws/types';
import { AREA_FILES_PLACEHOLDER } from '@/protocol';
import { decodeURIComponent, escapeForRegex } from './texts';

type Files = readonly CoreWSExternalFile[] | undefined;

/** The address that all files of an area have in common, without an ending slash. */
function areaUrl(files: Files): string | undefined {
  const [file] = files ?? [];
  if (!file?.fileurl) return undefined;

  const depth = (file.filepath ?? '/').split('/').filter((folder) => !!folder).length + 1;
  return file.fileurl.replace(/[?#].*$/s, '').split('/').slice(0, -depth).join('/');
}

/** Puts the address of the area's files where the site has written its placeholder for it. */
export function replacePluginfileUrls(text: string, files?: Files): string {
  const url = areaUrl(files);
  return url && text ? text.replaceAll(AREA_FILES_PLACEHOLDER, () => url) : text;
}

/** The reverse, before the text is sent. */
export function restorePluginfileUrls(text: string, files?: Files): string {
  const url = areaUrl(files);
  return url && text ? text.replace(new RegExp(`${escapeForRegex(url)}(?=/)`, 'g'), AREA_FILES_PLACEHOLDER) : text;
}

/** Finds the addresses of files in the user's draft area, each with the path of the file in it. */
function draftFiles(siteUrl: string, html: string): { url: string; path: string }[] {
  const pattern = new RegExp(`${escapeForRegex(siteUrl.replace(/\/$/, ''))}/draftfile\\.php/\\d+/user/draft/\\d+/([^'"\\s<>?#]+)`, 'g');
  return [...html.matchAll(pattern)].map(([url, path]) => ({ url, path: decodeURIComponent(path) }));
}

function pathOf(file: CoreWSExternalFile): string {
  return `${file.filepath ?? '/'}${file.filename}`.replace(/^\//, '');
}

/** Puts the addresses of files in the place of those in the user's draft area. */
export function replaceDraftfileUrls(siteUrl: string, text: string, files: readonly CoreWSExternalFile[]): { text: string } {
  for (const { url, path } of draftFiles(siteUrl, text)) {
    const file = files.find((candidate) => pathOf(candidate) === path);
    if (file) text = text.replaceAll(url, () => file.fileurl);
  }
  return { text };
}

/** The reverse: the addresses in the draft area are those that the question's HTML holds. */
export function restoreDraftfileUrls(siteUrl: string, text: string, questionHtml: string, files: readonly CoreWSExternalFile[]): string {
  for (const { url, path } of draftFiles(siteUrl, questionHtml)) {
    const file = files.find((candidate) => pathOf(candidate) === path);
    if (file) text = text.replaceAll(file.fileurl, () => url);
  }
  return text;
}

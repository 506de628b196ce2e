import type { FileKind } from './types';

const SHEET = 'M6 1h9l6 6v14a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V3a2 2 0 0 1 2-2z';
const FOLDER =
  '<path fill="#B7791F" d="M3 4h6l2 2h10a1 1 0 0 1 1 1v12a1 1 0 0 1-1 1H3a1 1 0 0 1-1-1V5a1 1 0 0 1 1-1z"/>' +
  '<path fill="#ECB94E" d="M2 9h20v10a1 1 0 0 1-1 1H3a1 1 0 0 1-1-1z"/>';

/**
 * The colour and the sign for each kind. Short words are shown as text, and other signs are SVG paths for an area of 24
 * by 24.
 */
const SIGNS: Record<FileKind, [color: string, sign: string]> = {
  archive: ['#7A5C2E', 'ZIP'],
  audio: ['#A23B72', 'M9 11.5 16 10v6.6a2 2 0 1 1-1.4-1.9v-2.5l-4.2.9v4.5A2 2 0 1 1 9 15.7z'],
  book: [
    '#4C6A2B',
    'M12.6 11.5c1-.9 2.6-1.2 4.4-1.2v6.9c-1.8 0-3.4.3-4.4 1.2zm-1.2 0c-1-.9-2.6-1.2-4.4-1.2v6.9c1.8 0 3.4.3 4.4 1.2z',
  ],
  code: ['#4A5568', 'm9.5 10.6 1 1-2.6 2.6 2.6 2.6-1 1-3.6-3.6zm5 0 3.6 3.6-3.6 3.6-1-1 2.6-2.6-2.6-2.6z'],
  database: ['#4A5568', 'SQL'],
  document: ['#2A5DB0', 'M7.5 10.5h9v1.5h-9zm0 3h9V15h-9zm0 3h6V18h-6z'],
  h5p: ['#1768C4', 'H5P'],
  html: ['#B4471F', 'WEB'],
  image: ['#0F766E', 'M7 18.5l3.5-5.5 2.4 3.3 1.5-1.8 2.6 4zM9 10a1.5 1.5 0 1 0 .01 0z'],
  pdf: ['#B42318', 'PDF'],
  presentation: ['#B4541A', 'M7 10h10v6.5h-4.2v1.3h2V19H9.2v-1.2h2v-1.3H7zm1.4 1.4v3.7h7.2v-3.7z'],
  spreadsheet: ['#1D7A46', 'M7 10h10v8.5H7zm1.3 1.3v2h3v-2zm4.3 0v2h3.1v-2zm-4.3 3.3v2.6h3v-2.6zm4.3 0v2.6h3.1v-2.6z'],
  subtitles: ['#4A5568', 'CC'],
  text: ['#4A5568', 'M7.5 10.5h9v1.5h-9zm0 3h9V15h-9zm0 3h6V18h-6z'],
  unknown: ['#64748B', ''],
  video: ['#6B3FA0', 'M9.5 10v8.5l7-4.25z'],
};

/**
 * The icon for a kind of file. It is created here, so that it doesn't have to be loaded, and is readable in both colour
 * schemes.
 */
export function fileIcon(kind: FileKind): string {
  const [color, sign] = SIGNS[kind];
  const drawing = /^[A-Z\d]{2,3}$/.test(sign)
    ? `<text x="12.5" y="17.5" fill="#fff" font-family="sans-serif" font-size="6.5" font-weight="700" text-anchor="middle">${sign}</text>`
    : `<path fill="#fff" fill-rule="evenodd" d="${sign}"/>`;
  return toUrl(
    `<path fill="${color}" d="${SHEET}"/><path fill="#fff" fill-opacity=".5" d="M15 1l6 6h-5a1 1 0 0 1-1-1z"/>${drawing}`,
  );
}

export const FOLDER_ICON = toUrl(FOLDER);

function toUrl(drawing: string): string {
  return `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">${drawing}</svg>`)}`;
}

import { THEME_IMAGE_PATH } from '@/protocol';
import type { DemoSite } from '../site';

export const STYLES_PATH = '/theme/mobile.css';

/** The style sheet for the app. */
export function answerStyles(site: DemoSite): Response {
  return site.styles ? new Response(site.styles, { headers: { 'Content-Type': 'text/css' } }) : new Response('', { status: 404 });
}

/** The icon of a component: "/theme/image.php/{theme}/{component}/{revision}/{image}". */
export function answerThemeImage(_site: DemoSite, _request: Request, url: URL): Response {
  const [, , component = ''] = url.pathname.slice(THEME_IMAGE_PATH.length).split('/');
  const shape = ICONS[component.replace(/^mod_/, '')] ?? '<path d="M5 4h14v16H5z"/>';
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">
    <g fill="none" stroke="#212529" stroke-width="2" stroke-linejoin="round">${shape}</g></svg>`;
  return new Response(svg, { headers: { 'Content-Type': 'image/svg+xml' } });
}

const ICONS: Record<string, string> = {
  assign: '<path d="M6 3h9l4 4v14H6zM9 14l2 2 4-5"/>',
  book: '<path d="M12 6c-2-2-5-2-8-2v14c3 0 6 0 8 2 2-2 5-2 8-2V4c-3 0-6 0-8 2zv14"/>',
  choice: '<path d="M4 7h4M4 12h4M4 17h4M11 7h9M11 12h9M11 17h9"/>',
  core: '<circle cx="12" cy="9" r="4"/><path d="M4 21c1-4 4-6 8-6s7 2 8 6"/>', // somebody without a picture
  escaperoom: '<circle cx="8" cy="12" r="4"/><path d="M12 12h9v4M17 12v3"/>',
  folder: '<path d="M3 6h7l2 2h9v11H3z"/>',
  forum: '<path d="M4 5h16v11H11l-5 4v-4H4z"/>',
  lti: '<path d="M4 8h5a2.5 2.5 0 1 1 4 0h5v4a2.5 2.5 0 1 1 0 5v4H4z"/>',
  page: '<path d="M6 3h9l4 4v14H6zM9 11h6M9 15h6"/>',
  quiz: '<path d="M4 4h16v16H4zM8 9l1 1 2-2M13 9h4M8 15l1 1 2-2M13 15h4"/>',
  resource: '<path d="M6 3h9l4 4v14H6z"/>',
  url: '<path d="M10 14a4 4 0 0 0 6 0l3-3a4 4 0 0 0-6-6l-1 1M14 10a4 4 0 0 0-6 0l-3 3a4 4 0 0 0 6 6l1-1"/>',
};

/*
 * Serves the site's style sheet and draws the icons of components as SVG. An icon depends only on
 * the component in the path: theme, revision and image name have no effect. The table holds just
 * the inner shapes, and `answerThemeImage` puts them into a common frame that sets the colour and
 * width of the lines.
 */
import { THEME_IMAGE_PATH } from '@/protocol';
import type { DemoSite } from '../site';

export const STYLES_PATH = '/theme/mobile.css';

/** Sends the style sheet for the app. */
export function answerStyles(site: DemoSite): Response {
  // A site whose styles are missing or empty gets a 404.
  return site.styles
    ? new Response(site.styles, { headers: { 'Content-Type': 'text/css' } })
    : new Response('', { status: 404 });
}

/** Sends the icon of a component. The path has the form "/theme/image.php/{theme}/{component}/{revision}/{image}". */
export function answerThemeImage(_site: DemoSite, _request: Request, url: URL): Response {
  // Skips the empty part before the first slash and the theme: "/classic/mod_quiz/1/icon" gives
  // "mod_quiz". A path that is too short gives an empty component, not an error.
  const [, , component = ''] = url.pathname.slice(THEME_IMAGE_PATH.length).split('/');
  // Both "mod_quiz" and "quiz" find the same entry, and a component without an entry gets a plain
  // box.
  const shape = ICONS[component.replace(/^mod_/, '')] ?? '<path d="M5 4h14v16H5z"/>';
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">
    <g fill="none" stroke="#212529" stroke-width="2" stroke-linejoin="round">${shape}</g></svg>`;
  return new Response(svg, { headers: { 'Content-Type': 'image/svg+xml' } });
}

/**
 * Shapes by component name, without the "mod_" prefix. They must fit the view box of 24 by 24 and
 * work as outlines, since the frame fills nothing.
 */
const ICONS: Record<string, string> = {
  assign: '<path d="M6 3h9l4 4v14H6zM9 14l2 2 4-5"/>',
  book: '<path d="M12 6c-2-2-5-2-8-2v14c3 0 6 0 8 2 2-2 5-2 8-2V4c-3 0-6 0-8 2zv14"/>',
  bigbluebuttonbn: '<path d="M3 7h12v10H3zM15 11l6-3v8l-6-3"/>',
  chat: '<path d="M3 4h12v9H8l-3 3v-3H3zM18 9h3v8h-2v3l-3-3h-6"/>',
  choice: '<path d="M4 7h4M4 12h4M4 17h4M11 7h9M11 12h9M11 17h9"/>',
  // the picture for users without one of their own
  core: '<circle cx="12" cy="9" r="4"/><path d="M4 21c1-4 4-6 8-6s7 2 8 6"/>',
  data: '<path d="M5 6c0-4 14-4 14 0v12c0 4-14 4-14 0zM5 6c0 4 14 4 14 0M5 12c0 4 14 4 14 0"/>',
  escaperoom: '<circle cx="8" cy="12" r="4"/><path d="M12 12h9v4M17 12v3"/>',
  feedback: '<path d="M4 10v4h4l9 5V5l-9 5zM8 14v6h3"/>',
  folder: '<path d="M3 6h7l2 2h9v11H3z"/>',
  forum: '<path d="M4 5h16v11H11l-5 4v-4H4z"/>',
  glossary: '<path d="M5 4h14v16H5zM9 15l3-8 3 8M10 12h4"/>',
  h5pactivity: '<path d="M4 6h16v12H4zM10 9v6l5-3z"/>',
  imscp: '<path d="M4 5h7v6H4zM14 6h6M14 10h6M4 15h16M4 19h16"/>',
  label: '<path d="M4 6h16M4 11h10M4 16h13"/>',
  lesson: '<path d="M4 4h6v5H4zM14 4h6v5h-6zM9 15h6v5H9zM7 9v3h10V9M12 12v3"/>',
  lti: '<path d="M4 8h5a2.5 2.5 0 1 1 4 0h5v4a2.5 2.5 0 1 1 0 5v4H4z"/>',
  page: '<path d="M6 3h9l4 4v14H6zM9 11h6M9 15h6"/>',
  quiz: '<path d="M4 4h16v16H4zM8 9l1 1 2-2M13 9h4M8 15l1 1 2-2M13 15h4"/>',
  resource: '<path d="M6 3h9l4 4v14H6z"/>',
  scorm: '<path d="M4 8l8-4 8 4v9l-8 4-8-4zM4 8l8 4 8-4M12 12v9"/>',
  survey: '<path d="M5 20V10M12 20V4M19 20v-7"/>',
  url: '<path d="M10 14a4 4 0 0 0 6 0l3-3a4 4 0 0 0-6-6l-1 1M14 10a4 4 0 0 0-6 0l-3 3a4 4 0 0 0 6 6l1-1"/>',
  wiki: '<circle cx="12" cy="12" r="8"/><path d="M4 12h16M12 4c-5 5-5 11 0 16 5-5 5-11 0-16"/>',
  workshop:
    '<circle cx="8" cy="8" r="3"/><circle cx="17" cy="9" r="2"/><path d="M3 20c0-7 10-7 10 0M15 15c4-1 6 2 6 5"/>',
};

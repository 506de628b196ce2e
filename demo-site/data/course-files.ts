import { courses, type SiteCourse, type SiteModule, type SiteSection } from './courses';
import type { SiteFiles } from './files';
import { ARCH } from './courses/drawings';

/** Among the files of an activity, this name stands for its table of contents. */
export const STRUCTURE = 'structure';

/** Path of the files of an activity. */
export const contentArea = ({ id, modname }: SiteModule): string =>
  `/${id}/mod_${modname}/${modname === 'book' ? 'chapter/' : 'content/0/'}`;

/** Path of one file of an activity. The text of a page is not in the same folder as its other files. */
export const filePath = (module: SiteModule, name: string): string =>
  module.modname === 'page' && name === 'index.html'
    ? `/${module.id}/mod_page/content/${name}`
    : contentArea(module) + name;

/** Path of the pictures in the summary of a section. */
export const summaryArea = ({ id }: SiteSection): string => `/${id}/course/section/0/`;

/** Adds the pictures of courses and the files of their activities to the site. */
export function addCourseFiles(files: SiteFiles): void {
  [BRIDGE, MOUNTAINS, NIGHT].forEach((picture, index) =>
    files.add(`/${index + 20}/course/overviewfiles/picture.svg`, picture),
  );
  files.add('/22/course/section/0/arch.svg', ARCH);

  courses().forEach((course) => addModuleFiles(files, course));
}

/** Adds the files of a course's activities to the site. */
export function addModuleFiles(files: SiteFiles, { sections }: SiteCourse): void {
  for (const module of sections.flatMap(({ modules }) => modules)) {
    for (const [name, content] of Object.entries(module.files ?? {})) {
      if (name !== STRUCTURE) files.add(filePath(module, name), content);
    }
  }
}

const picture = (
  sky: [string, string],
  body: string,
): string => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 225">
  <linearGradient id="s" x2="0" y2="1"><stop stop-color="${sky[0]}"/><stop offset="1" stop-color="${sky[1]}"/></linearGradient>
  <rect width="400" height="225" fill="url(#s)"/>${body}</svg>`;

/** A suspension bridge in the last light. */
const BRIDGE = picture(
  ['#2b388f', '#f2a37c'],
  `
  <circle cx="292" cy="128" r="24" fill="#ffe1b8"/><path d="M0 165h400v60H0z" fill="#27306b"/>
  <path d="M262 172h60M270 182h44M278 192h28" stroke="#ffe1b8" stroke-width="3" stroke-linecap="round" opacity=".6"/>
  <g fill="#141a45"><path d="M96 42h10v140H96zM294 42h10v140h-10z"/><path d="M0 146h400v8H0z"/></g>
  <g fill="none" stroke="#141a45"><path d="M-10 140Q60 110 101 44Q200 180 299 44Q340 110 410 140" stroke-width="3"/>
  <path d="${[120, 140, 160, 180, 200, 220, 240, 260, 280]
    .map((x) => {
      const along = (x - 101) / 198;
      return `M${x} ${Math.round(44 + 272 * along * (1 - along))}V148`;
    })
    .join('')}" stroke-width="1.5"/></g>`,
);

/** Three ranges, each paler than the one before it. */
const MOUNTAINS = picture(
  ['#f6d9b8', '#cfe3e6'],
  `
  <circle cx="92" cy="62" r="22" fill="#fff6e3"/>
  <path d="M0 150L60 92l40 34 62-72 58 64 44-40 70 66 66-30v110H0z" fill="#8fb6bf"/>
  <path d="M162 54l-25 29 14-3 10 8 12-9 14 2z" fill="#fff"/>
  <path d="M0 184l70-54 58 38 70-60 74 62 52-34 76 44v45H0z" fill="#3f7f86"/>
  <path d="M0 206l90-36 84 28 92-38 134 44v21H0z" fill="#174e55"/>`,
);

const STARS = [
  [40, 30],
  [90, 52],
  [150, 24],
  [210, 46],
  [262, 28],
  [370, 80],
  [30, 84],
];
const HOUSES = [
  [10, 120, 52],
  [68, 86, 44],
  [118, 132, 60],
  [184, 70, 40],
  [230, 112, 56],
  [292, 94, 42],
  [340, 128, 54],
];

/** A skyline in which some are still awake. */
const NIGHT = picture(
  ['#0d1030', '#3b2f6b'],
  `
  <path d="M318 34a20 20 0 1 0 18 30 24 24 0 0 1-18-30z" fill="#f5ecc8"/>
  <g fill="#fff" opacity=".8">${STARS.map(([x, y]) => `<circle cx="${x}" cy="${y}" r="1.4"/>`).join('')}</g>
  ${HOUSES.map(([x, y, width], house) => {
    const windows = Array.from({ length: 24 }, (_, index) => index)
      .filter((index) => (index * 7 + house * 5) % 4 === 0)
      .map((index) => {
        const left = x + 8 + (index % 3) * ((width - 20) / 2);
        const top = y + 10 + Math.floor(index / 3) * 16;
        return top < 205 ? `<path d="M${left} ${top}h5v7h-5z"/>` : '';
      });
    return `<path d="M${x} ${y}h${width}v${225 - y}H${x}z" fill="#0a0c22"/><g fill="#ffce6b">${windows.join('')}</g>`;
  }).join('')}`,
);

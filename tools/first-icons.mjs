// `node tools/first-icons.mjs` writes the icons of the first page into the app's scripts. All others are loaded when they
// are shown.
import fs from 'node:fs';

const FILE = 'src/app/first-icons.ts';
const SOLID = '@fortawesome/fontawesome-free/svgs/solid';

/** What the main menu, the header and the first blocks of the dashboard show, by the folder of the files. */
const ICONS = {
  [SOLID]: [
    'arrow-down-short-wide',
    'bell',
    'caret-down',
    'chevron-left',
    'chevron-right',
    'comments',
    'delete-left',
    'gauge-high',
    'graduation-cap',
    'house',
    'magnifying-glass',
  ],
  'ionicons/dist/ionicons/svg': ['ellipsis-horizontal'],
};

const root = new URL('..', import.meta.url);
const lines = Object.entries(ICONS).flatMap(([folder, names]) =>
  names.map((name) => {
    const svg = fs.readFileSync(new URL(`node_modules/${folder}/${name}.svg`, root), 'utf8');
    return `  '${folder === SOLID ? 'fas-' : ''}${name}':\n    '${svg.replace(/<!--.*?-->/g, '').trim()}',\n`;
  }),
);
fs.writeFileSync(
  new URL(FILE, root),
  `// Written by tools/first-icons.mjs.\n\n/** The icons of the first page, by their names in templates. */\nexport const FIRST_ICONS: Record<string, string> = {\n${lines.join('')}};\n`,
);

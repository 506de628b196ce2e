// `node tools/icon-aliases.mjs` creates the list of icons that were renamed, from the metadata of the installed icon
// set.
import fs from 'node:fs';

const root = new URL('..', import.meta.url);
const metadata = new URL('node_modules/@fortawesome/fontawesome-free/metadata/icon-families.json', root);

/** Old names that lead to another icon in this app than in the icon set. */
const OWN_CHOICES = { edit: 'pen' };

const icons = Object.entries(JSON.parse(fs.readFileSync(metadata, 'utf8'))).filter(([, { familyStylesByLicense }]) =>
  familyStylesByLicense.free.some(({ style }) => style === 'solid'),
);
const aliases = Object.fromEntries(
  icons.flatMap(([name, { aliases }]) => (aliases?.names ?? []).map((alias) => [alias, name])).sort(),
);

const lines = Object.entries({ ...aliases, ...OWN_CHOICES }).map(([alias, name]) => `  '${alias}': '${name}',\n`);
fs.writeFileSync(
  new URL('src/core/singletons/icons/aliases.ts', root),
  `// Written by tools/icon-aliases.mjs.\n\n/** The current name of each icon, by its former ones. */\nexport const ICON_ALIASES: Record<string, string> = {\n${lines.join('')}};\n`,
);

// Writes the two files for the host of stored pages to the folder "dist-content".
import { mkdirSync, writeFileSync } from 'node:fs';
import { buildContentHost } from './content-host';

const { page, worker } = buildContentHost();
mkdirSync('dist-content', { recursive: true });
writeFileSync('dist-content/frame.html', page);
writeFileSync('dist-content/sw.js', worker);

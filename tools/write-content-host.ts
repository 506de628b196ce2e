// Writes the two files of the content's host into "dist-content", if `apporigin` in "assets/env.json" says where the
// app will be.
import { mkdirSync, writeFileSync } from 'node:fs';
import { buildContentHost } from './content-host';
import { environment } from './environment.mjs';

const { apporigin } = environment('production').config;
if (apporigin) {
  const { page, worker } = buildContentHost(new URL(apporigin).origin);
  mkdirSync('dist-content', { recursive: true });
  writeFileSync('dist-content/frame.html', page);
  writeFileSync('dist-content/sw.js', worker);
}

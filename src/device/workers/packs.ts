import { BUNDLE, digestOf } from './intact';

const TYPES: Record<string, string> = { js: 'text/javascript', css: 'text/css', svg: 'image/svg+xml' };

/**
 * Stores the files of packs, which the build has made for new devices (tools/build/packs.mjs). Alone, each of these
 * hundreds of files would wait for an answer of the server.
 *
 * @param packs The last file of each pack by the name of the pack.
 * @returns The paths of the stored files. Packs that the server lacks, or has only in part, are left out.
 */
export async function unpack(cache: Cache, packs: Record<string, string>): Promise<string[]> {
  const stored: string[] = [];
  for (const [name, last] of Object.entries(packs)) {
    // Has come before an interruption. A file whose name never changes may be that of another version.
    if (BUNDLE.test(last) && (await cache.match(`/${last}`))) continue;

    const pack = await (await fetch(`/${name}`, { cache: 'no-store' })).arrayBuffer();
    if (!name.includes(await digestOf(pack))) continue;

    const files = JSON.parse(new TextDecoder().decode(pack)) as Record<string, string>;
    // one after the other, as the pages that the user opens read from the cache meanwhile
    for (const [path, text] of Object.entries(files)) {
      const type = TYPES[path.replace(/.*\./, '')];
      await cache.put(`/${path}`, new Response(text, { headers: { 'Content-Type': type } }));
      stored.push(path);
    }
  }
  return stored;
}

// This file is only loaded when a stored page is shown, to make the start of the app faster.
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreConstants } from '@/core/constants';
import { CoreFile } from '@/core/services/file';
import { getSingletonsInjector, Zone } from '@/core/singletons';
import { FILE_STORE, localUrls } from '@/device';
import { ContentFrame, type ContentFrameOptions, keepFramePage } from '@/device/content-frame/content-frame';
import type { Commit } from '@/device/content-frame/messages';
import { STORED_PAGES_ORIGIN } from './stored-pages';

/** How often a download tries to get the page that it needs. */
const MAX_TRIES = 3;

/**
 * Lets a frame show stored pages. They have an origin of their own, so that they can't access the app and its data.
 *
 * @param url Address of a file of the package in the app.
 */
export function createContentFrame(
  frame: HTMLIFrameElement,
  url: string,
  options: Partial<ContentFrameOptions> = {},
): ContentFrame {
  // outside of the zone, as its timers and messages would make Angular check the whole app
  return Zone.runOutsideAngular(() => new ContentFrame(frame, url, { ...getOptions(), ...options }));
}

/**
 * Reads the results of a package that have not arrived yet, for example because the tab was closed. Ends when they are
 * stored.
 *
 * @param folder Path of the package. Its files may have been deleted.
 */
export async function fetchLeftResults(folder: string, onCommit: (commit: Commit) => Promise<void>): Promise<void> {
  const frame = document.body.appendChild(Object.assign(document.createElement('iframe'), { hidden: true }));
  const content = createContentFrame(frame, localUrls.toUrl(folder), { onCommit });
  try {
    await content.ready;
    await content.whenSaved();
  } finally {
    content.dispose();
    frame.remove();
  }
}

/**
 * Stores the pages that are needed for showing stored packages, so that these open without a connection. Each package
 * needs its own copy, and another one after an update of the app.
 */
export async function keepStoredPagesReady(siteId: string): Promise<void> {
  const site = CoreFile.getSiteFolder(siteId);
  const files = getSingletonsInjector().get(FILE_STORE);
  const items = STORED_PAGES_ORIGIN.includes('*') ? await files.list(`${site}/filepool`).catch(() => []) : [];
  const packages = items.filter(({ folder }) => folder).map(({ name }) => `${site}/filepool/${name}`);
  for (const folder of [`${site}/h5p`, ...packages]) await keepPackageReady(folder);
}

/**
 * The same for one package, as a part of its download. Rejects if the line is too bad for it. Browsers that let pages in
 * frames store nothing can't have it, and then the download is complete without it.
 */
export async function completePackage(folder: string): Promise<void> {
  for (let tries = 1; ; tries++) {
    try {
      return await keepPackageReady(folder);
    } catch (error) {
      if (isRefusal(error)) return;
      if (tries === MAX_TRIES) throw new CoreNetworkError();
    }
  }
}

async function keepPackageReady(folder: string): Promise<void> {
  const build = String(CoreConstants.BUILD.compilationTime);
  const key = `frame-page:${folder}`;
  if (localStorage.getItem(key) === build) return;
  await Zone.runOutsideAngular(() => keepFramePage(folder, getOptions()));
  localStorage.setItem(key, build);
}

const isRefusal = (error: unknown): boolean =>
  /^(?:Security|NotSupported|InvalidState)Error/.test((error as Error).message);

function getOptions(): ContentFrameOptions {
  const files = getSingletonsInjector().get(FILE_STORE);
  return { origin: STORED_PAGES_ORIGIN, readFile: (path) => files.read(path) };
}

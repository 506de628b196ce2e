import { Md5 } from 'ts-md5';
import { Zone } from '@/core/singletons';

/** How long a text may need until its pictures are drawn, too, in milliseconds. */
const TIME_TO_DRAW = 3000;
/**
 * Matches what may differ each time that the site sends a text, such as addresses and the numbers of elements. Nothing
 * more, as a text could otherwise pass for one of somebody else, who would lose his styles, too.
 */
const CHANGING = / (?!alt=|style=)([\w:-]+)="([^"<>]*)"|\d+/g;

/** The texts that are just being shown, and how often the app had ended with each of them. */
const shown = new Map<string, number>();
let timer: ReturnType<typeof setTimeout> | undefined;

/**
 * Answers how often the app has ended or frozen with a text this month, and notes that it is being shown.
 *
 * There are more ways to keep a browser busy for ever than anybody knows. So each text is noted until the browser has
 * drawn it, and a note that is still there at the next start says that it never got so far. That counts for the rest of
 * the month, as the device may just have run out of power.
 */
export function countEnds(html: string): number {
  const key = `ended-text ${new Date().toISOString().slice(0, 7)} ${Md5.hashStr(html.replace(CHANGING, keepName))}`;
  const ends = shown.get(key) ?? Number(localStorage.getItem(key));
  // in the background, the system may end the app at any time
  if (document.hidden) return ends;
  if (!shown.has(key)) store(ends + 1, key);
  shown.set(key, ends);
  clearTimeout(timer);
  timer = Zone.runOutsideAngular(() =>
    setTimeout(() => requestAnimationFrame(() => setTimeout(forgetShown)), TIME_TO_DRAW),
  );
  return ends;
}

/** What stays of an address: the name of the file, as many pictures have no description that tells them apart. */
function keepName(_match: string, attribute?: string, value = ''): string {
  const [path] = value.split('?');
  return attribute === 'src' ? path.slice(path.lastIndexOf('/') + 1) : '';
}

function forgetShown(): void {
  shown.forEach(store);
  shown.clear();
}

function store(ends: number, key: string): void {
  try {
    if (ends) localStorage.setItem(key, String(ends));
    else localStorage.removeItem(key);
  } catch {
    // the storage is full
  }
}

addEventListener('pagehide', forgetShown);
document.addEventListener('visibilitychange', forgetShown);

import { askSite } from '@/core/classes/arrived';
import { CoreSitesReadingStrategy } from '@/core/services/sites/reading-strategy';
import { isSameText } from './same-text';

/**
 * Without a line, forms begin with what the site's filters have made of texts: one of their languages, with drawn
 * formulas. Saving that would delete the rest. So texts that nobody has touched are sent as they were written.
 *
 * @param change What is about to be sent of something that the site has.
 * @param html The text of an editor, which may write the same with other HTML. All others are as they were typed.
 * @param read Reads from the site with which texts a form would begin.
 */
export async function restoreUntouched<T extends object>(
  change: T,
  html: keyof T,
  read: (readingStrategy: CoreSitesReadingStrategy) => Promise<{ [Name in keyof T]?: T[Name] & string }>,
): Promise<T> {
  const { ONLY_NETWORK, AS_WRITTEN } = CoreSitesReadingStrategy;
  const [shown, written] = await askSite(() => Promise.all([read(ONLY_NETWORK), read(AS_WRITTEN)]));
  const isUntouched = (name: keyof T): boolean => isSameText(shown[name], change[name] as string, name !== html);
  const untouched = Object.entries(written ?? {}).filter(([name]) => isUntouched(name as keyof T));
  return { ...change, ...Object.fromEntries(untouched) };
}

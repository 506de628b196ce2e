import createCleaner from 'dompurify';
import { IonicSafeString } from '@/core/ionic';

type Message = string | IonicSafeString;

/** Other than a text on a page, a message is parsed a second time: what could be read differently then has to go, too. */
const cleaner = createCleaner(window);
cleaner.setConfig({ FORBID_TAGS: ['form', 'style'] });

export function textOf(message?: Message): string {
  return (message instanceof IonicSafeString ? message.value : message) || '';
}

/**
 * The HTML of a dialog, a toast or a loading indicator, in which nothing can run any more. Names, addresses and answers
 * of sites stand in them, and the kit's own cleaner can be fooled.
 */
export function toSafeMessage(message?: Message): string {
  return cleaner.sanitize(textOf(message));
}

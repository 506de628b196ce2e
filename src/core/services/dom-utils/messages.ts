import createCleaner from 'dompurify';
import { IonicSafeString } from '@/core/ionic';

type Message = string | IonicSafeString;

/**
 * Messages are parsed twice, once here and once by Ionic 9.0.5. So everything is removed that could have another
 * meaning the second time.
 */
const cleaner = createCleaner(window);
cleaner.setConfig({ FORBID_TAGS: ['form', 'style'] });

export function textOf(message?: Message): string {
  return (message instanceof IonicSafeString ? message.value : message) || '';
}

/**
 * Makes HTML safe for a dialog, toast or loading dialog. It may contain names, addresses and answers of sites, and
 * the cleaner of Ionic 9.0.5 doesn't remove everything dangerous.
 */
export function toSafeMessage(message?: Message): string {
  return cleaner.sanitize(textOf(message));
}

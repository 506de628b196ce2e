import { IonicSafeString } from '@/core/ionic';
import { toSafeElement } from './safe-html';

type Message = string | IonicSafeString;

export function textOf(message?: Message): string {
  return (message instanceof IonicSafeString ? message.value : message) || '';
}

/**
 * The HTML of a dialog, a toast or a loading indicator, in which nothing can run any more. Names, addresses and answers
 * of sites stand in them, and the kit's own cleaner can be fooled.
 */
export function toSafeMessage(message?: Message): string {
  return toSafeElement(textOf(message)).innerHTML;
}

import { CoreTextUtils } from '@/core/services/text-utils';

/** The text that the user has typed, for the field. `message` is what `core-send-message-form` has emitted. */
export const toTypedText = (message: string): string => CoreTextUtils.decodeHTML(message.replace(/<br\s*\/?>/gi, '\n'));

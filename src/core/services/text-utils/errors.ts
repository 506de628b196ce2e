import { CoreError } from '@/core/classes/errors/error';

/** The properties in which errors and answers have their message. */
interface ErrorRecord {
  message?: unknown;
  error?: unknown;
  content?: unknown;
  body?: unknown;
}

const MESSAGE_FIELDS = ['message', 'error', 'content', 'body'] as const;

function messageFieldOf(error: ErrorRecord): (typeof MESSAGE_FIELDS)[number] | undefined {
  return MESSAGE_FIELDS.find((field) => !!error[field] && typeof error[field] === 'string');
}

/** The message text of an error, if it has one. */
export function getErrorMessageFromError(error?: unknown): string | undefined {
  if (typeof error === 'string') return error;
  if (typeof error !== 'object' || error === null) return undefined;

  const field = messageFieldOf(error);
  return field && String((error as ErrorRecord)[field]);
}

/** Joins several messages. Each becomes a paragraph. */
export function buildMessage(messages: readonly string[]): string {
  return messages
    .filter((message) => !!message)
    .map((message) => `<p>${message}</p>`)
    .join('');
}

/** Joins texts and the messages of errors. Each becomes a paragraph. */
export function buildSeveralParagraphsMessage(parts: readonly unknown[]): string {
  return buildMessage(parts.map((part) => getErrorMessageFromError(part) ?? ''));
}

/** Adds a title for the alert to an error. A text is converted to an error. */
export function addTitleToError(error: unknown, title: string): object & { title: string } {
  const target =
    typeof error === 'object' && error !== null ? error : new CoreError(getErrorMessageFromError(error) ?? '');
  return Object.assign(target, { title });
}

/** Adds a text to the end of an error's message. */
export function addTextToError<T>(error: T, text: string): T {
  if (typeof error === 'string') return (error + text) as T;
  if (typeof error !== 'object' || error === null) return error;

  const field = messageFieldOf(error) ?? 'message';
  return Object.assign(error, { [field]: `${getErrorMessageFromError(error) ?? ''}${text}` });
}

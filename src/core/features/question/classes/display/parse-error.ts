/** Thrown when the HTML of a question is not what its type expects. */
export class QuestionParseError extends Error {}

/** @throws QuestionParseError With the message, when there is nothing. */
export function required<T>(found: T | null | undefined, message: string): T {
  if (!found) throw new QuestionParseError(message);
  return found;
}

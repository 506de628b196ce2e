import type { CoreLogger } from '@/core/singletons/logger';

/** The number at the beginning of a value. If there is none, writes an error to the log and answers nothing. */
export function readNumber(value: string | number, logger: CoreLogger): number | undefined {
  const number = typeof value === 'string' ? parseInt(value, 10) : value;
  if (!isNaN(number)) return number;
  logger.error('Invalid value received', value);
  return undefined;
}

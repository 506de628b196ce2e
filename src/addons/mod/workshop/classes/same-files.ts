import type { CoreFileEntry } from '@/core/services/file-helper';

/**
 * Whether a list that the user can edit still holds what it held before. What tells is the entries themselves: a
 * corrected file often has the name of the one that it replaces.
 */
export const hasSameFiles = (files: readonly CoreFileEntry[], before: readonly CoreFileEntry[]): boolean =>
  files.length === before.length && files.every((file, index) => file === before[index]);

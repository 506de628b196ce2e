/*
 * Checks defaults, stored types and deletion of settings on a database of its own.
 */
import { expect, it } from 'vitest';
import { CoreConfig } from '@/core/services/config';
import { useDatabases } from '@/testing/databases';

it('keeps settings in the form in which they were stored', async () => {
  await useDatabases();
  await expect(CoreConfig.get('current_language')).rejects.toThrow();
  expect(await CoreConfig.get('onboarding_done', false)).toBe(false);

  // The text '1' directly follows the number 1, so `set` must compare strictly or it would skip
  // this write.
  for (const value of [1, '1', 'medium', '']) {
    await CoreConfig.set('name', value);
    expect(await CoreConfig.get('name')).toBe(value);
  }
  expect(await CoreConfig.has('name')).toBe(true);
  await CoreConfig.delete('name');
  // Deleting a name that is already gone must not reject.
  await CoreConfig.delete('name');
  expect(await CoreConfig.has('name')).toBe(false);
});

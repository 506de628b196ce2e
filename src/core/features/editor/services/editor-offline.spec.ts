/*
 * Checks how a draft follows its text to a new id: `write` stores it under one id, and `open`
 * resumes it as another editor, under the same id or a different one.
 */
import { beforeEach, expect, test } from 'vitest';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreEditorOffline } from './editor-offline';
import { EDITOR_SITE_SCHEMA } from './editor-offline-db';

const PLACE = ['module', 7, 'definition'] as const;

beforeEach(() => useLoggedInSite('aino', { schemas: [EDITOR_SITE_SCHEMA] }));

const write = (id: number, text: string) =>
  CoreEditorOffline.saveDraft(...PLACE, { id }, 'old', text, '<p>A bridge</p>');
const open = async (id: number, text: string) =>
  (await CoreEditorOffline.resumeDraft(...PLACE, { id }, 'new', text))?.drafttext;

test.each([-5, 1_798_000_000_123])(
  'what is written in an entry that waits is there when the entry was sent: %i',
  async (id) => {
    await write(id, 'A bridge that moves');
    expect(await open(8, 'Another text')).toBeUndefined();
    expect(await open(9, 'A bridge')).toBe('A bridge that moves');
    // The match above moved the row to id 9, which no longer looks like the id of a waiting entry,
    // so there is nothing left to take.
    expect(await open(10, 'A bridge')).toBeUndefined();
    expect(await open(9, 'A bridge')).toBe('A bridge that moves');
  },
);

test('what is written in an entry of the site stays there', async () => {
  await write(8, 'A bridge that moves');
  expect(await open(9, 'A bridge')).toBeUndefined();
});

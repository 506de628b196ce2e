/*
 * Checks that the session store shares list objects with its callers instead of copying them, and
 * that reading or clearing an unknown item stores nothing.
 */
import { expect, it } from 'vitest';
import { CoreFileSession } from './file-session';

const [a, b] = ['a.txt', 'b.txt'].map((filename) => ({ filename }));

it('keeps the very list that it gets', () => {
  const files = [a];
  CoreFileSession.setFiles('assign', 7, files, 'site1');
  // The id '7' reaches the list stored under 7, because object keys are strings.
  CoreFileSession.addFile('assign', '7', b, 'site1');
  expect(files).toEqual([a, b]);
  CoreFileSession.removeFile('assign', 7, { ...a }, 'site1'); // a copy counts as another file
  // Index 5 is past the end, so nothing is removed.
  CoreFileSession.removeFileByIndex('assign', 7, 5, 'site1');
  CoreFileSession.removeFile('assign', 7, a, 'site1');
  expect(CoreFileSession.getFiles('assign', 7, 'site1')).toEqual([b]);

  CoreFileSession.clearFiles('assign', 7, 'site1');
  expect([files, CoreFileSession.getFiles('assign', 7, 'site1')]).toEqual([[b], []]);
});

it('keeps nothing for what it does not know', () => {
  CoreFileSession.getFiles('assign', 8, 'site1').push(a);
  CoreFileSession.clearFiles('assign', 8, 'site1');
  expect(CoreFileSession.getFiles('assign', 8, 'site1')).toEqual([]);
});

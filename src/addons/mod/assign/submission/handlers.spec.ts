/*
 * Tests how the handler compares texts and how it applies the word limit. Each row of the table
 * has a text from before the edit, one from the editor, and whether that counts as a change. The
 * second test goes one word over the limit and then exactly up to it.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { AREA_FILES_PLACEHOLDER } from '@/protocol';
import { AddonModAssign } from '../services/assign';
import { Assignments, PRACTICE, useAssignments } from '../testing';
import type { AddonModAssignPlugin, AddonModAssignPluginData, AddonModAssignSubmission } from '../types';
import { AddonModAssignSubmissionOnlineTextHandler } from './onlinetext/handler';

const picture = {
  filename: 'x.png',
  filepath: '/',
  fileurl: 'https://kestro.example/pluginfile.php/1/assignsubmission_onlinetext/submissions_onlinetext/2/x.png',
};
/**
 * The picture is among the files so that its address in the edited text can be turned back into
 * the placeholder.
 */
const plugin = (text: string): AddonModAssignPlugin => ({
  type: 'onlinetext',
  name: '',
  fileareas: [{ area: '', files: [picture] }],
  editorfields: [{ name: '', description: '', text, format: 1 }],
});

describe('the text of a submission', () => {
  beforeEach(async () => {
    await useAssignments();
  });

  // Only the last row is a real change. The others differ in notation, which must not make the app
  // believe that there is unsaved work.
  it.each<[string, string, string, boolean]>([
    ['as it was', '<p>One</p>', '<p>One</p>', false],
    ['with other line ends', '<p>One</p>\r\n<p>Two</p>', '<p>One</p>\n<p>Two</p>', false],
    [
      'with other names for bold and italic',
      '<b>One</b><br><i class="a">Two</i>',
      '<strong>One</strong><br><em class="a">Two</em>',
      false,
    ],
    ['with a picture', `<img src="${AREA_FILES_PLACEHOLDER}/x.png">`, `<img src="${picture.fileurl}">`, false],
    ['without anything in it', '<p><br></p>', '', false],
    ['with another word', '<p>One</p>', '<p>Two</p>', true],
  ])('%s', async (_, before, after, isChanged) => {
    const assign = await AddonModAssign.getAssignment(PRACTICE, Assignments.TEXT);
    const submission = { userid: 0 } as AddonModAssignSubmission;
    const inputData = { onlinetext_editor_text: after };
    expect(
      await AddonModAssignSubmissionOnlineTextHandler.hasDataChanged(assign, submission, plugin(before), inputData),
    ).toBe(isChanged);
  });

  it('may be as long as the limit', async () => {
    const assign = await AddonModAssign.getAssignment(PRACTICE, Assignments.WORDS);
    const pluginData: AddonModAssignPluginData = {};
    const prepare = (words: number): Promise<void> =>
      AddonModAssignSubmissionOnlineTextHandler.prepareSubmissionData(
        assign,
        { userid: 0 } as AddonModAssignSubmission,
        { type: 'onlinetext', name: '' },
        { onlinetext_editor_text: 'a '.repeat(words) },
        pluginData,
      );
    // Each repetition is one word, so 21 is the first number above the limit of 20.
    await expect(prepare(21)).rejects.toThrow('may have 20 words, and you have written 21');
    // The limit is checked before anything is written, so a refused text leaves the data empty.
    expect(pluginData).toEqual({});
    await prepare(20);
    // The item id is 0 because this plugin has no files to upload.
    expect(pluginData['onlinetext_editor']).toMatchObject({ format: 1, itemid: 0 });
  });
});

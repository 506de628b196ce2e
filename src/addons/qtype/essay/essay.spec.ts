/*
 * Runs the essay handler against a demo site with a logged-in student, following text and files
 * from the answer on the device to the draft area on the site. Files are put in the session's list
 * with `workOn`, because the handler looks for them there and not in the answer map. The later
 * tests need no sending: they check how an answer is judged against word limits, required files
 * and what the site has told about its files.
 */
import { beforeEach, expect, it } from 'vitest';
import { QUESTION_SCHEMA } from '@/core/features/question/services/database';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionRecord, CoreQuestionSettings } from '@/core/features/question/types';
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreFileSession } from '@/core/services/file-session';
import { CoreSites } from '@/core/services/sites';
import { useLoggedInSite } from '@/testing/demo-site';
import { draftArea } from '../../../../demo-site/data/files';
import { type QuestionAttempt, startQuestion } from '../../../../demo-site/questions/attempt';
import { placeFor } from '../../../../demo-site/questions/place';
import type { DemoSite } from '../../../../demo-site/site';
import { AddonQtypeEssayHandler } from './handler';

const COMPONENT = 'qzaModQuiz';
const CM_ID = 12;

let demoSite: DemoSite, attempt: QuestionAttempt;
beforeEach(async () => {
  ({ demoSite } = await useLoggedInSite('student', { schemas: [QUESTION_SCHEMA] }));
  // The prefix given here, `q12:3_`, is the one that the names in the answer maps below must
  // carry, or the handler finds no field for them.
  attempt = startQuestion('report', 'deferredfeedback', 'q12:3_', placeFor(demoSite, demoSite.user('student')));
});

const area = (draftId: number): string => draftArea(demoSite.user('student'), draftId);
/**
 * Only the last part of a path is kept, and the names are sorted, so that the order in which files
 * arrive doesn't matter.
 */
const filesOnSite = (draftId: number): string[] =>
  demoSite.files
    .list(area(draftId))
    .map(({ path }) => path.split('/').at(-1)!)
    .sort();

/** The question as the site sends it, each time with a new draft area. */
function ask(): CoreQuestionRecord {
  return CoreQuestion.parseQuestions([attempt.describe({ slot: 3, page: 0, number: 3, isReview: false })])[0];
}
/**
 * The key must be made with `getQuestionComponentId`, as the handler's `clearTmpData` does. Files
 * set under the bare `CM_ID` would belong to no question.
 */
function workOn(question: CoreQuestionRecord, files: CoreFileEntry[]): void {
  CoreFileSession.setFiles(COMPONENT, CoreQuestion.getQuestionComponentId(question, CM_ID), files);
}

it('files chosen without a line reach the draft area that the site offers later, and those taken away go', async () => {
  ['kept.pdf', 'removed.pdf'].forEach((name) => demoSite.files.add(area(77) + name, name));
  // Saving draft area 77 makes its two files part of the answer, so that `ask` then lists them in
  // `responsefileareas`.
  attempt.save({ 'q12:3_attachments': '77' });
  const question = ask();
  const [
    {
      files: [kept],
    },
  ] = question.responsefileareas!;
  const photos = await Promise.all(['one', 'two'].map((name) => CoreFile.writeFile(`tmp/${name}.txt`, name)));
  // `removed.pdf` is taken away simply by not being in the list, while two new files join
  // `kept.pdf`.
  workOn(question, [kept, ...photos]);
  const answers = { 'q12:3_answer': 'A bridge', 'q12:3_attachments': '77' };
  // `prepareAnswers` changes the map that it is given, so this first run gets a copy and `answers`
  // stays as it was for the second.
  const early = { ...answers };
  await AddonQtypeEssayHandler.prepareAnswers({ ...question, attachmentsPending: true }, early, true, COMPONENT, CM_ID);
  // who leaves at once keeps the files that were stored before
  expect(Object.keys(early)).not.toContain('q12:3_attachments_offline');

  await AddonQtypeEssayHandler.prepareAnswers(question, answers, true, COMPONENT, CM_ID);
  // Syncing works with names without the prefix: `q12:3_answer` becomes `answer`.
  const stored = Object.fromEntries(
    Object.entries<string>(answers).map(([name, value]) => [CoreQuestion.removeQuestionPrefix(name), value]),
  );
  // Files that the site already has are stored by name, new ones only as a count, here 2. That
  // `removed.pdf` is in neither is all that tells of its removal.
  expect(JSON.parse(stored['attachments_offline'])).toMatchObject({ online: [{ filename: 'kept.pdf' }], offline: 2 });

  // `ask()` brings another draft area, as when the site is asked again after a time offline. The
  // two new files are read from the device.
  await AddonQtypeEssayHandler.prepareSyncData(ask(), stored, COMPONENT, CM_ID);
  const draftId = Number(attempt.answers['attachments']);
  expect(stored).toEqual({ answer: '<p>A bridge</p>', attachments: String(draftId) });
  // The new area holds the one kept and the two added, while the old area 77 is left with what it
  // had.
  expect([filesOnSite(draftId), filesOnSite(77)]).toEqual([
    ['kept.pdf', 'one.txt', 'two.txt'],
    ['kept.pdf', 'removed.pdf'],
  ]);

  const folder = CoreQuestion.getQuestionFolder(
    'essay',
    COMPONENT,
    CoreQuestion.getQuestionComponentId(question, CM_ID),
  );
  // Syncing leaves the stored files on the device, so that they go only with `deleteOfflineData`.
  // There are two, since `kept.pdf` was never stored here.
  expect(await CoreFile.getDirectoryContents(folder)).toHaveLength(2);
  await AddonQtypeEssayHandler.deleteOfflineData(question, COMPONENT, CM_ID);
  await expect(CoreFile.getDirectoryContents(folder)).rejects.toThrow();
});

it('a file that an older site can’t take away holds up no answers, and no new file of its name', async () => {
  demoSite.missingFunctions.add('core_files_delete_draft_files');
  // Has to follow the line above: the app learns from the site's info which functions there are.
  await CoreSites.updateSiteInfo(CoreSites.getCurrentSiteId());
  demoSite.files.add(`${area(77)}old.pdf`, 'old');
  attempt.save({ 'q12:3_attachments': '77' });
  const question = ask();
  // The new file has the name of the old one on purpose, and the old one is not in the list, so it
  // ought to be deleted.
  workOn(question, [await CoreFile.writeFile('tmp/old.pdf', 'new')]);
  const answers = { 'q12:3_answer': 'A bridge', 'q12:3_attachments': '77' };
  await AddonQtypeEssayHandler.prepareAnswers(question, answers, false, COMPONENT, CM_ID);
  expect(answers['q12:3_answer']).toBe('<p>A bridge</p>');
  // Both are there: the old file stayed, and the new one neither replaced it nor was lost.
  expect(filesOnSite(Number(attempt.answers['attachments']))).toHaveLength(2);
});

it('pictures in a text that has waited come from the draft area that the site offers later', async () => {
  const question = ask();
  // Plays the part of a site that now offers area 78 for the text, while the stored answer still
  // speaks of 77.
  question.html += '<input type="hidden" name="q12:3_answer:itemid" value="78">';
  const picture = (id: number): string => `<img src="https://demo.example/draftfile.php/5/user/draft/${id}/arch.png">`;
  const stored = { answer: picture(77), 'answer:itemid': '77' };
  await AddonQtypeEssayHandler.prepareSyncData(question, stored, COMPONENT, CM_ID);
  // Both the address in the text and the stored id must have moved. Other keys, such as the draft
  // area for attachments, may be there as well.
  expect(stored).toMatchObject({ answer: picture(78), 'answer:itemid': '78' });
});

it('questions to which a teacher has given the same number keep their files apart', async () => {
  // Both records keep the number 3 and differ only in their slot, 3 or 4, so a folder named by
  // number alone would be shared.
  const questions = [3, 4].map((slot) => ({ ...ask(), slot }));
  const storedNames = () =>
    Promise.all(
      questions.map(async (question) =>
        (await CoreQuestionHelper.getStoredQuestionFiles(question, COMPONENT, CM_ID)).map(({ name }) => name),
      ),
    );
  // older versions stored the files of such questions in one folder
  await CoreFile.writeFile(`${CoreQuestion.getQuestionFolder('essay', COMPONENT, `${CM_ID}_3`)}/old.txt`, 'x');
  // As long as a question has stored nothing of its own, the files in the common folder `12_3` are
  // still found, for both.
  expect(await storedNames()).toEqual([['old.txt'], ['old.txt']]);

  for (const question of questions) workOn(question, [await CoreFile.writeFile(`tmp/${question.slot}.txt`, 'x')]);
  for (const question of questions)
    await AddonQtypeEssayHandler.prepareAnswers(question, { 'q12:3_attachments': '77' }, true, COMPONENT, CM_ID);
  // Once each has stored a file, it sees just that one, and `old.txt` no longer turns up.
  expect(await storedNames()).toEqual([['3.txt'], ['4.txt']]);
});

/**
 * Settings are strings. The lower limit has to be there even when it is 0, as the handler judges
 * lengths only when it knows both.
 */
const LIMITS = { minwordlimit: '0', maxwordlimit: '100' };
const ONE_FILE = { attachments: '3', attachmentsrequired: '1' };

// The columns are a title, the settings, the text, how many files are chosen, and the result: 1
// for a whole answer, 0 for one that lacks something.
it.each<[string, CoreQuestionSettings, string, number, number]>([
  ['a text', { attachments: '0' }, 'x', 0, 1],
  ['nothing', { attachments: '0' }, '', 0, 0],
  ['too many words', { attachments: '0', ...LIMITS }, 'word '.repeat(120), 0, 0],
  ['a text without its file', ONE_FILE, 'x', 0, 0],
  ['a file, where a text may be', { ...ONE_FILE, responserequired: '0' }, '', 1, 1],
  [
    'one file of two, where there is no text',
    { ...ONE_FILE, attachmentsrequired: '2', responseformat: 'noinline' },
    '',
    1,
    0,
  ],
])('%s: is that a whole answer?', async (_, parsedSettings, answer, files, isComplete) => {
  const question = { ...ask(), parsedSettings };
  workOn(
    question,
    await Promise.all(Array.from({ length: files }, (__, index) => CoreFile.writeFile(`tmp/${index}.txt`, 'x'))),
  );
  expect(AddonQtypeEssayHandler.isCompleteResponse(question, { answer }, COMPONENT, CM_ID)).toBe(isComplete);
});

it('says what is wrong with the length of a text, or else what the site has said', () => {
  const check = (parsedSettings: CoreQuestionSettings): string | undefined =>
    AddonQtypeEssayHandler.getValidationError(
      { slot: 3, type: 'essay', html: '', parsedSettings },
      { answer: 'word '.repeat(120) },
      'The site’s',
    );
  // 120 words against a limit of 100 give a message with both numbers. Two zeros mean no limits,
  // so even the site's message is dropped. With the lower limit unknown, the site's message
  // stands.
  expect([check(LIMITS), check({ minwordlimit: '0', maxwordlimit: '0' }), check({ maxwordlimit: '100' })]).toEqual([
    expect.stringMatching(/100.*120/),
    undefined,
    'The site’s',
  ]);
});

it("can't be sent to sites that don't tell which files an answer has", () => {
  const question = { ...ask(), responsefileareas: undefined };
  expect(AddonQtypeEssayHandler.getPreventSubmitMessage(question)).toBe(
    'core.question.errorattachmentsnotsupportedinsite',
  );
  // -1 stands for "can't tell", and a text doesn't change that: without `responsefileareas` the
  // files can't be judged.
  expect(AddonQtypeEssayHandler.isGradableResponse(question, { answer: 'x' }, COMPONENT, CM_ID)).toBe(-1);
});

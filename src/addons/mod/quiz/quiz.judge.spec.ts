import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { namesOf } from '@/core/classes/arrived';
import type { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';
import { CoreQuestionComponent } from '@/core/features/question/components/question/question';
import { QUESTION_ANSWERS_TABLE, QUESTION_SCHEMA } from '@/core/features/question/services/database';
import type { CoreQuestionHiddenInput } from '@/core/features/question/types';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreRefusedWorkProvider } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';
import { CoreTextUtils } from '@/core/services/text-utils';
import { judge } from '@/testing/judge';
import type { Play, PlayedWork } from '@/testing/play';
import {
  attemptsAt,
  isOver,
  processAnswers,
  saveAnswers,
  type SiteAttempt,
} from '../../../../demo-site/quizzes/attempts';
import { findQuiz } from '../../../../demo-site/quizzes/quizzes';
import { AddonModQuizAutoSave } from './classes/auto-save';
import { AddonModQuizIndexComponent } from './components/index/index';
import { ADDON_MOD_QUIZ_COMPONENT } from './constants';
import { AddonModQuizPlayerPage } from './pages/player/player';
import type { AddonModQuizPlayerView } from './pages/player/view';
import { ADDON_MOD_QUIZ_SCHEMAS } from './services/database';
import { AddonModQuizPrefetchHandler } from './services/handlers/prefetch';
import { AddonModQuizSyncCronHandler } from './services/handlers/sync-cron';
import { PRACTICE, Quizzes } from './testing';

const PAGES = [['beam', 'report'], ['stone', 'notes'], ['arches']];
const TRIES = 9093;

/** An attempt, and the answers to its questions in the order of their slots. */
interface Attempt {
  state: PlayedWork;
  answers: PlayedWork[];
  /** Whether he believes that he has submitted it. */
  isSubmitted?: boolean;
}

interface Field {
  slot: number;
  input: HTMLInputElement;
  /** The files that belong to the answer, if there may be any. */
  files?: CoreFileEntry[];
  isTouched?: boolean;
  /** What was answered on a computer since the page was opened. */
  elsewhere?: PlayedWork['accepted'];
}

/** Something to be saved, with what it becomes. */
type Change = [PlayedWork, PlayedWork['accepted']];

judge('the site has what was typed last into a quiz, and no attempt that nobody wanted', {
  username: 'aino',
  schemas: [QUESTION_SCHEMA, ...ADDON_MOD_QUIZ_SCHEMAS],
  syncs: [AddonModQuizSyncCronHandler],
  seeds: [15, 481, 2000167],
  requests: 30,
  async begin(play) {
    const cmId = play.pickFrom([Quizzes.OFFLINE, Quizzes.SEVERAL_PAGES, Quizzes.FORWARD, TRIES]);
    const hasComputer = cmId === Quizzes.SEVERAL_PAGES && !!play.pick(2);
    const quiz = findQuiz(play.demoSite, ({ id }) => id === cmId);
    quiz.pages = PAGES;
    const module = await CoreCourse.getModule(cmId, PRACTICE);
    const attempts: Attempt[] = [];
    Object.assign(AddonModQuizAutoSave, { KEEP_INTERVAL: 5 }); // people in a game type fast

    /** Opens the quiz, and presses the button below. Answers nothing when there is none, or no way in. */
    const enter = async (): Promise<AddonModQuizPlayerPage | undefined> => {
      const index = play.open(AddonModQuizIndexComponent, { module: { ...module }, courseId: PRACTICE });
      index.showLoading = true;
      index.ngOnInit();
      await play.until(() => !index.showLoading, 'the quiz is shown');
      const { text } = index.button;
      if (!index.quiz || !text || index.isFinishedHere) return undefined;
      await play.until(() => !index.showStatusSpinner, 'the quiz can be opened');
      play.log(`  ${text}`);

      let player: AddonModQuizPlayerPage | undefined;
      const open = async (): Promise<boolean> => {
        await index.attemptQuiz();
        play.close(index);
        if (play.visited.some((path) => path.endsWith('/player'))) player = await openPlayer(play, cmId);
        return !!player?.view;
      };
      const last = attempts.at(-1);
      if (text.includes('continue')) {
        if (last?.isSubmitted) play.fail('offers to go on with an attempt that was submitted');
        await open();
      } else {
        // the one before may have begun without the app knowing, and is gone on with
        if (!last || last.state.accepted.includes(describeState(attempts.length, 'finished')))
          attempts.push({ state: play.add(), answers: PAGES.flat().map(() => play.add()) });
        await play.save(attempts.at(-1)!.state, describeState(attempts.length, 'inprogress'), open);
      }
      return player;
    };

    /** Answers a question on a computer, and sometimes doesn't go on there. */
    const answerElsewhere = (sheet?: Sheet): void => {
      const open = attemptsAt(play.demoSite, quiz, play.demoSite.user('aino')).at(-1);
      if (!open || isOver(open)) return;
      const slot = play.pick(open.questions.length) + 1;
      const question = open.questions[slot - 1];
      const { prefix, sequence } = question;
      const fields = { [`${prefix}answer`]: play.write(), [`${prefix}:sequencecheck`]: String(sequence) };
      const work = attempts[open.number - 1].answers[slot - 1];
      const goesOn = !!play.pick(4);
      if (goesOn) processAnswers(open, fields, false, false);
      else saveAnswers(open, fields);
      const content = describeQuestion(question, slot - 1);
      play.log(`  on a computer: ${content}${goesOn ? '' : ', without going on'}`);
      // the site doesn't tell other devices of what is only saved
      work.accepted = goesOn ? [content] : [...work.accepted, content];
      sheet?.noteElsewhere(slot, work.accepted);
    };

    /** Answers the questions of some pages, going back and forth, and leaves in the middle or submits the attempt. */
    const work = async (player: AddonModQuizPlayerPage, view: AddonModQuizPlayerView, submits: boolean) => {
      const attempt = attempts.at(-1)!;
      let sheet = await Sheet.show(play, player, attempt);
      for (let step = submits ? 20 : play.pick(8); step; step--) {
        play.passTime(3);
        const { summary, played, questions } = view;
        if (summary && (played.showsSummaryOnly || (submits && play.pick(2)))) {
          const end = describeState(attempts.length, 'finished');
          // if that fails, he leaves and looks at the quiz again
          attempt.isSubmitted = await play.save(attempt.state, end, () => player.finishAttempt(true));
          return;
        }
        await sheet.write();
        if (hasComputer && !play.pick(3)) answerElsewhere(sheet);
        const pages = summary && !view.isSequential ? [0, 1, 2] : [view.nextPage, view.previousPage];
        // only "Return to attempt" is there when a page is missing
        if (!summary && !questions.length) pages.splice(0, 2, played.currentPage);
        // such as "Check" and "Try again"
        const target = play.pickFrom([...pages, ...questions.flatMap(({ behaviourButtons = [] }) => behaviourButtons)]);
        play.log(`  to ${JSON.stringify(target)}`);
        await sheet.save(() =>
          typeof target === 'number' ? player.changePage(target) : player.behaviourButtonClicked(target),
        );
        sheet.isCheckUnheard ||= typeof target !== 'number';
        if (view.questions !== questions) sheet = await Sheet.show(play, player, attempt);
      }
      play.passTime(3);
      if (view.questions.length && !play.pick(3)) await sheet.writeToTheEnd();
      await sheet.write();
      await sheet.save(() => player.canLeave());
    };

    const visit = async (submits: boolean): Promise<boolean> => {
      const player = await enter();
      if (player?.view) await work(player, player.view, submits);
      play.closeAll();
      return !!player?.view;
    };

    play.answer = (question) => {
      if (question.startsWith('Your answers could not be saved')) play.errors.push(question);
      return true;
    };
    return {
      start() {
        CoreCourseModulePrefetchDelegate.registerHandler(AddonModQuizPrefetchHandler);
        // who reads that the quiz can't be opened closes the form that comes again
        const confirm = async () => (play.errors.length ? undefined : { confirmdatasaved: '1' });
        const dialogs = TestBed.inject(CoreDomUtilsProvider);
        vi.spyOn(dialogs, 'openModal').mockImplementation(confirm as never);
        if (hasComputer) vi.spyOn(TestBed.inject(CoreRefusedWorkProvider), 'keep').mockResolvedValue();
        if (cmId !== TRIES && !hasComputer) return;
        // what was written after an answer was checked or replaced on the computer, and has waited
        vi.spyOn(dialogs, 'showAlertWithOptions').mockImplementation(async ({ message } = {}) =>
          String(message).includes('that you gave offline')
            ? (undefined as never)
            : play.fail(`was told: ${String(message)}`),
        );
      },
      /** He sometimes submits the attempt on another device. Without a connection, nobody could know here. */
      async afterCheck() {
        const open = attemptsAt(play.demoSite, quiz, play.demoSite.user('aino')).at(-1);
        if (!open || open.state === 'finished' || quiz.allowofflineattempts || play.pick(4)) return;
        const submit = async (): Promise<void> => processAnswers(open, {}, true, false);
        await play.save(attempts.at(-1)!.state, describeState(open.number, 'finished'), submit);
      },
      onSite: () => attemptsAt(play.demoSite, quiz, play.demoSite.user('aino')).flatMap(describeAttempt),
      acts: {
        answer: () => visit(false),
        'answer and submit': () => visit(true),
        ...(hasComputer && { 'answer on a computer': async () => answerElsewhere() }),
      },
    };
  },
});

async function openPlayer(play: Play, cmId: number): Promise<AddonModQuizPlayerPage> {
  const player = play.open(AddonModQuizPlayerPage, {}, { cmId, courseId: PRACTICE });
  player.ngOnInit();
  await play.until(() => player.loaded, 'the player is shown');
  return player;
}

type TypedQuestion = CoreQuestionBaseComponent & { attachments?: CoreFileEntry[] };

/** A page of questions, with their fields as the template would show them. */
class Sheet {
  /** Whether the site may have checked answers that are still shown as open. It takes no others in their place. */
  isCheckUnheard = false;

  private constructor(
    private readonly play: Play,
    private readonly page: HTMLElement,
    private readonly attempt: Attempt,
    private readonly fields: Field[],
  ) {}

  static async show(play: Play, player: AddonModQuizPlayerPage, attempt: Attempt): Promise<Sheet> {
    const { questions, played } = player.view!;
    const form = document.createElement('form');
    form.setAttribute('name', player.form.name);
    player['element'].replaceChildren(form);
    const updateSequenceCheck = (checks: Record<number, CoreQuestionHiddenInput>): void => {
      for (const { name, value } of Object.values(checks))
        (form.elements.namedItem(name) as HTMLInputElement).value = value;
    };
    Object.assign(player, { cards: [{ updateSequenceCheck }] });
    const fields: Field[] = [];
    for (const question of questions) {
      const shown = play.open(CoreQuestionComponent, {
        question,
        component: ADDON_MOD_QUIZ_COMPONENT,
        componentId: played.quiz.coursemodule,
        attemptId: played.attempt.id,
        usageId: played.attempt.uniqueid,
        offlineEnabled: played.offline,
        preferredBehaviour: played.quiz.preferredbehaviour,
      });
      await shown.ngOnInit();
      const typed = play.open(shown.componentClass as Type<TypedQuestion>, shown.data);
      await typed.init();
      const { slot, input, textarea, formatInput, attachmentsDraftIdInput } = question;
      const text = textarea && { name: textarea.name, value: textarea.text };
      const values = [input ?? text, formatInput, attachmentsDraftIdInput, shown.seqCheck];
      const [first] = values.flatMap((value) => (value ? addInput(form, value) : []));
      first.readOnly = !!input?.readOnly;
      fields.push({ slot, input: first, files: typed.attachments });
    }
    const sheet = new Sheet(play, player['element'], attempt, fields);
    sheet
      .contents()
      .forEach(([work, [content]], index) => play.expect(work, content, `question ${fields[index].slot}`));
    return sheet;
  }

  /** Changes some of the answers. */
  async write(withFiles = true): Promise<void> {
    for (const field of this.fields) {
      const { input, files } = field;
      if (input.readOnly || this.play.pick(2)) continue;
      field.isTouched = true;
      this.page.dispatchEvent(new Event('keydown'));
      input.value = this.play.write();
      this.page.dispatchEvent(new Event('input'));
      if (!files || !withFiles || this.play.pick(2)) continue;
      if (files.length && this.play.pick(2)) files.pop();
      else if (files.length < 3) files.push(await CoreFile.writeFile(`tmp/${this.play.write()}.txt`, 'x'));
    }
    // from now on, the device may have it, also if the app ends before he goes on
    for (const [work, contents] of this.contents()) work.accepted = [...new Set([...work.accepted, ...contents])];
  }

  /** Whoever has answered a question here, too, may find either answer. Who hasn't touched it finds the other one. */
  noteElsewhere(slot: number, answers: PlayedWork['accepted']): void {
    const field = this.fields.find((one) => one.slot === slot);
    if (field) field.elsewhere = answers;
  }

  /** He is still writing when the phone has no power any more, and finds it all again. */
  async writeToTheEnd(): Promise<void> {
    const before = this.fields.map(({ input }) => input.value);
    await this.write(false);
    const typed = this.fields.map(({ input }) => input.value).filter((value, index) => value !== before[index]);
    const db = await CoreSites.getSiteDb(this.play.siteId);
    let kept = '';
    const read = async (): Promise<void> => {
      const tables = [OUTBOX_TABLE_NAME, QUESTION_ANSWERS_TABLE].map((table) => db.getAllRecords(table));
      kept = JSON.stringify(await Promise.all(tables));
    };
    await this.play.until(() => {
      void read();
      return typed.every((text) => kept.includes(text));
    }, 'the device has what he types');
    this.play.log(`  types ${typed.join()}, and the phone has no power any more`);
    for (const [work, content] of this.contents())
      work.accepted = this.isCheckUnheard ? [...work.accepted, ...content] : content;
    await this.play.end();
  }

  /**
   * What does not arrive waits. So the site has it in the end, also when somebody is told that saving has failed. Only
   * an answer that may have been checked before can be the old one then.
   */
  async save(act: () => Promise<unknown>): Promise<void> {
    this.page.dispatchEvent(new Event('pointerdown'));
    const changes = this.contents().filter(
      ([{ accepted }, [content]]) => accepted.length > 1 || accepted[0] !== content,
    );
    await changes.reduce(
      (next, [work, content]) =>
        () =>
          this.play.save(work, content, next),
      act,
    )();
    if (this.isCheckUnheard && this.play.errors.length) return;
    for (const [work, contents] of changes) work.accepted = contents;
  }

  /** What becomes of the answers when the page is saved. */
  private contents(): Change[] {
    return this.fields.flatMap(({ slot, input, files, isTouched, elsewhere }): Change[] => {
      if (elsewhere && !isTouched) return [];
      const work = this.attempt.answers[slot - 1];
      return [[work, [describeAnswer(slot, input.value, files), ...(elsewhere ?? [])]]];
    });
  }
}

function addInput(form: HTMLFormElement, field: { name: string; value: string | number }): HTMLInputElement {
  const input = Object.assign(document.createElement('input'), field);
  form.append(input);
  return input;
}

const describeState = (number: number, state: string): string => `attempt ${number}: ${state}`;

const describeAnswer = (slot: number, text = '', files: CoreFileEntry[] = []): string | undefined =>
  text || files.length ? `${slot}: ${CoreTextUtils.cleanTags(text)} ${namesOf(files)}` : undefined;

const describeAttempt = ({ number, state, questions }: SiteAttempt): string[] => [
  describeState(number, state),
  ...questions.flatMap((question, index) => describeQuestion(question, index) ?? []),
];

const describeQuestion = (question: SiteAttempt['questions'][number], index: number): string | undefined =>
  describeAnswer(index + 1, question.answers['answer'], question.responseFiles().at(0)?.files);

/*
 * Lets one member of a group write while somebody else changes the same submission on the demo
 * site. `unknown` is the other's text that the writer hasn't seen, and the wrapped `demoSite.run`
 * fails the play when a call replaces it. `saved` collects the texts that the app has taken,
 * `found` those that were on the site or were kept after a refusal. `afterCheck` demands that what
 * was saved has also been found.
 */
import { ElementRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { findAssignment } from '../../../../demo-site/assignments/assignments';
import { currentAttempt, touch } from '../../../../demo-site/assignments/submissions';
import { wordsOf } from '@/core/classes/arrived';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreRefusedWorkProvider } from '@/core/services/refused-work';
import { judge } from '@/testing/judge';
import { AddonModAssignEditPage } from './pages/edit/edit';
import { ADDON_MOD_ASSIGN_SCHEMA } from './services/database';
import { AddonModAssignSyncCronHandler } from './services/handlers/sync-cron';
import { AddonModAssignSubmissionOnlineTextComponent } from './submission/onlinetext/onlinetext';
import { Assignments, PRACTICE } from './testing';

judge('nobody in a group replaces what another one has written without knowing it, and no text is lost', {
  username: 'aino',
  schemas: [ADDON_MOD_ASSIGN_SCHEMA],
  syncs: [AddonModAssignSyncCronHandler],
  seeds: [1, 14],
  async begin(play) {
    const { demoSite } = play;
    const { instance } = await CoreCourse.getModule(Assignments.TEAM, PRACTICE);
    const assign = findAssignment(demoSite, instance!);
    const onSite = () => currentAttempt(demoSite, assign, demoSite.user('aino'));
    /** What others have written, and this person has neither seen nor agreed to replace. */
    let unknown: string | undefined;
    // Only the question about a change on the site is sometimes refused. Agreeing to it makes the
    // other's text one that may be replaced.
    play.answer = (question) => {
      if (!question.includes('changed on the site')) return true;
      if (play.pick(2)) return false;
      // that also holds for what he writes next, if this has to wait
      unknown = undefined;
      return true;
    };
    const saved = new Set<string>();
    const found = new Set<string>();

    const run = demoSite.run.bind(demoSite);
    // Reads the text on both sides of the call. If "a" is unknown, going from "a" to "b" fails,
    // while a call that leaves "a" in place doesn't.
    demoSite.run = (name, ...call) => {
      const before = wordsOf(onSite().text);
      const answer = run(name, ...call);
      const after = wordsOf(onSite().text);
      found.add(after);
      if (after !== before && before === unknown) play.fail(`replaces "${before}" by "${after}"`);
      return answer;
    };
    // Writes to the submission directly and not through `demoSite.run`, so the other's own change
    // isn't taken for a replacement by the app.
    const writeElsewhere = async (): Promise<void> => {
      unknown = wordsOf(play.write());
      // Logged before the change, as it still needs the old text.
      play.log(`  somebody else writes "${unknown}" in place of "${wordsOf(onSite().text)}"`);
      Object.assign(onSite(), { text: unknown, status: 'draft' });
      touch(onSite());
    };
    return {
      start() {
        // A text that the site refused counts as found once it is handed over to be kept, for then
        // it isn't lost.
        vi.spyOn(TestBed.inject(CoreRefusedWorkProvider), 'keep').mockImplementation(async (_, texts) =>
          texts.forEach((text) => found.add(wordsOf(String(text)))),
        );
      },
      onSite: () => [],
      afterCheck() {
        for (const text of saved) if (!found.has(text)) play.fail(`"${text}" is lost`);
        // Only `saved` is emptied. A text that was found once may be replaced later without being
        // lost.
        saved.clear();
      },
      acts: {
        async write() {
          const form = document.createElement('form');
          const params = { cmId: Assignments.TEAM, courseId: PRACTICE };
          const page = play.open(AddonModAssignEditPage, { form: new ElementRef(form) }, params);
          page.ngOnInit();
          await play.until(() => page.loaded, 'the form is shown');
          const { userSubmission: submission } = page;
          if (!submission) {
            play.closeAll();
            return false;
          }
          // Empty settings mean no word limit, so the part starts no timer.
          const properties = {
            assign: page.assign,
            submission,
            plugin: submission.plugins![0],
            configs: {},
            edit: true,
          };
          const part = play.open(AddonModAssignSubmissionOnlineTextComponent, { ...properties, allowOffline: true });
          await part.ngOnInit();
          const editor = document.createElement('textarea');
          editor.name = 'onlinetext_editor_text';
          form.append(editor);
          const begun = wordsOf(part.text);
          // The writer sees the other's text in the form, so replacing it from now on is no
          // surprise.
          if (begun === unknown) unknown = undefined;
          // Comes after the form has loaded, so that the site can differ from what the writer
          // began with.
          if (!play.pick(3)) await writeElsewhere();
          for (let isSaved = false, tries = 0; !isSaved && tries < 3; tries++) {
            play.passTime();
            editor.value = play.write();
            // if the app ends now, either text may be left
            const isReplaced = saved.delete(begun);
            // If "a" was saved before and "b" is written now, `saved` ends with "b" after a
            // success and with "a" again after a failure.
            isSaved = await play.save({ accepted: [begun] }, editor.value, async () => {
              await page.save();
              return play.visited.includes('back');
            });
            if (isSaved) saved.add(wordsOf(editor.value));
            else if (isReplaced) saved.add(begun);
            if (!play.pick(3)) play.line = 'good';
          }
          play.closeAll();
          return true;
        },
        'somebody else writes': writeElsewhere,
        // The text stays the same, so `unknown` keeps its value.
        async 'somebody else submits or takes back'() {
          onSite().status = onSite().status === 'submitted' ? 'draft' : 'submitted';
          touch(onSite());
        },
      },
    };
  },
});

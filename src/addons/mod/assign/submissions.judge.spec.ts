/*
 * Acts as a student who writes, copies the last attempt or submits, and compares what the app
 * shows and sends with what the demo site holds. The acts share two expectations, `work` and,
 * where drafts exist, `state`; they tell `play` what a save should lead to, and `onSite` reads
 * what came of it. After a check a teacher may change the site, and the expectations then start
 * again from there. Form, page and site are all turned into the same kind of string, so that they
 * can be compared.
 */
import { ElementRef } from '@angular/core';
import { findAssignment } from '../../../../demo-site/assignments/assignments';
import { addAttempt, currentAttempt, filesArea, touch } from '../../../../demo-site/assignments/submissions';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreTextUtils } from '@/core/services/text-utils';
import { judge } from '@/testing/judge';
import type { Play } from '@/testing/play';
import { AddonModAssignIndexComponent } from './components/index/index';
import { AddonModAssignSubmissionComponent } from './components/submission/submission';
import { AddonModAssignSubmissionControlsComponent } from './components/submission-controls/submission-controls';
import { AddonModAssignEditPage } from './pages/edit/edit';
import { AddonModAssign } from './services/assign';
import { AddonModAssignHelper } from './services/assign-helper';
import { ADDON_MOD_ASSIGN_SCHEMA } from './services/database';
import { AddonModAssignSyncCronHandler } from './services/handlers/sync-cron';
import { AddonModAssignSubmissionFileComponent } from './submission/file/file';
import { AddonModAssignSubmissionOnlineTextComponent } from './submission/onlinetext/onlinetext';
import { Assignments, PRACTICE } from './testing';
import type { AddonModAssignAssign, AddonModAssignSubmission } from './types';

const { TEXT, FILES, BOTH, TIMED, TEAM, ATTEMPTS, ESSAY } = Assignments;

judge('the site has what a student has handed in last', {
  username: 'aino',
  schemas: [ADDON_MOD_ASSIGN_SCHEMA],
  syncs: [AddonModAssignSyncCronHandler],
  seeds: [1, 2],
  async begin(play) {
    const { demoSite } = play;
    // ATTEMPTS fills two of the eight places, so a pick by place lands on it twice as often as on
    // another one.
    const cmId = play.pickFrom([TEXT, FILES, BOTH, TIMED, TEAM, ATTEMPTS, ATTEMPTS, ESSAY]);
    const module = await CoreCourse.getModule(cmId, PRACTICE);
    const assign = findAssignment(demoSite, module.instance!);
    // A function and not a value, as the teacher's new attempt takes the place of the current one,
    // and a kept object would then be the old attempt.
    const onSite = () => currentAttempt(demoSite, assign, demoSite.user('aino'));
    // The files written in this test hold the single character 'x', so a size of 1 is right. A
    // file of 3 bytes reads "a.txt with another content", which doesn't match the app's plain
    // "a.txt".
    const workOnSite = (): string =>
      describe(
        onSite().text,
        demoSite.files
          .list(filesArea(onSite()))
          .map(({ path, content }) => `${path.split('/').at(-1)}${content.size === 1 ? '' : ' with another content'}`),
      );
    // Anything but 'submitted' counts as open, so 'draft' and 'reopened' are the same here.
    const stateOnSite = (): string => (onSite().status === 'submitted' ? 'submitted' : 'open');
    const work = play.add(workOnSite());
    // without drafts, work is submitted whenever it is saved
    const state = assign.submissiondrafts ? play.add(stateOnSite()) : undefined;

    const open = async () => {
      const page = play.open(AddonModAssignIndexComponent, { module: { ...module }, courseId: PRACTICE });
      // Set by hand before the init, so that the wait below can't end before the page has loaded.
      page.showLoading = true;
      page.ngOnInit();
      await play.until(() => !page.showLoading, 'the assignment is shown');
      const view = play.open(AddonModAssignSubmissionComponent, { courseId: PRACTICE, moduleId: cmId });
      page.submission = view;
      view.ngOnInit();
      await play.until(() => view.loaded, 'the submission is shown');
      if (view.assign && view.attempt) {
        const { userSubmission, submissionPlugins } = view.attempt;
        // A reopened attempt is described without parts: with no plugins, `openParts` opens
        // nothing and finds neither text nor files.
        const shown = userSubmission.status === 'reopened' ? { ...userSubmission, plugins: [] } : userSubmission;
        // Compares only when the page shows the very plugins of this submission. The check is by
        // identity, so other plugins with equal content are passed over too.
        if (submissionPlugins === userSubmission.plugins)
          play.expect(work, (await openParts(play, view.assign, shown, false)).describe(), 'the page');
      }
      return view;
    };
    /** Whether the student can't know what the site has, until he looks. */
    let isUnsure = false;
    // For an act that turns out to be impossible: closes what is open and answers false, where a
    // finished act answers true.
    const leave = (): false => {
      play.closeAll();
      return false;
    };
    return {
      // In the order of the `play.add` calls above: the work first, then the state if there is
      // one.
      onSite: () => [workOnSite(), ...(state ? [stateOnSite()] : [])],
      acts: {
        async write() {
          // the app may also start with the form
          const view = play.pick(4) ? await open() : undefined;
          if (view && !view.attempt?.canEdit) return leave();
          const form = document.createElement('form');
          const page = play.open(AddonModAssignEditPage, { form: new ElementRef(form) }, { cmId, courseId: PRACTICE });
          page.ngOnInit();
          await play.until(() => page.loaded, 'the form is shown');
          // The page may also have gone back by itself while loading, and then there is no form to
          // fill in.
          if (!page.assign || !page.userSubmission || play.visited.includes('back')) return leave();

          // This `describe` hides the module's function of that name. It takes no arguments and
          // reads the parts opened here.
          const { text, files, describe } = await openParts(play, page.assign, page.userSubmission, true);
          const editor = document.createElement('textarea');
          editor.name = 'onlinetext_editor_text';
          editor.value = text?.text ?? '';
          if (text) form.append(editor);
          play.expect(work, describe(), 'the form');
          for (let isSaved = false, tries = 0; !isSaved && tries < 3; tries++) {
            play.passTime();
            // A text without files beside it changes in each try; with both, either may stay as it
            // is. The new text goes to the editor, which is in the page's form, and to the part,
            // which `describe` reads.
            if (text && (!files || play.pick(3))) text.text = editor.value = `<p>${play.write()}</p>`;
            // Changes the part's own array in place. With two files and a pick of 1, the first one
            // goes and the new one takes its place.
            if (files && (!text || play.pick(3)))
              files.splice(0, play.pick(3), await CoreFile.writeFile(`tmp/${play.write()}.txt`, 'x'));
            page.submissionStatementAccepted = true;
            // The description is made before the save begins. The save counts as done when the
            // page has gone back, whatever `page.save()` returns.
            isSaved = await play.save(work, describe(), async () => {
              await page.save();
              return play.visited.includes('back');
            });
            if (!isSaved && !play.pick(3)) play.line = 'good';
          }
          play.closeAll();
          return true;
        },
        async copyLastAttempt() {
          const view = await open();
          const {
            userSubmission,
            previousAttempt: { submission: previous } = {},
            hasOffline,
            canEdit,
          } = view.attempt ?? {};
          // There is something to copy only into a reopened attempt that has one before it, and
          // only while no offline work is waiting.
          if (userSubmission?.status !== 'reopened' || !previous || hasOffline || !canEdit) return leave();
          const controls = play.open(AddonModAssignSubmissionControlsComponent, { view });
          const copy = (await openParts(play, view.assign!, previous, false)).describe();
          // After a copy that didn't go through, the student can't tell what the site has. The
          // flag makes `afterCheck` start the expectations again, even if the teacher does
          // nothing.
          isUnsure = !(await play.save(work, copy, () => controls.copyPrevious()));
          await play.settle();
          play.closeAll();
          return true;
        },
        async submit() {
          const view = await open();
          // Without drafts there is no `state`, and so no separate step of submitting.
          if (!state || !view.attempt?.canSubmit) return leave();
          const controls = play.open(AddonModAssignSubmissionControlsComponent, { view, acceptStatement: true });
          await play.save(state, 'submitted', () => controls.submitForGrading());
          await play.settle();
          play.closeAll();
          return true;
        },
      },
      async afterCheck() {
        const isSubmitted = state && stateOnSite() === 'submitted';
        if (isSubmitted && assign.maxattempts > 1) {
          play.log('  the teacher allows a new attempt');
          addAttempt(demoSite, assign, demoSite.user('aino'), 'reopened');
        } else if (isSubmitted) {
          play.log('  the teacher takes it back to a draft');
          onSite().status = 'draft';
          touch(onSite());
        } else if (!isUnsure) return;

        isUnsure = false;
        // Drops what was accepted before, since the site is now the only measure of what the
        // student should see.
        work.accepted = [workOnSite()];
        if (state) state.accepted = [stateOnSite()];
        // The teacher's change was made on the site directly, so the app would go on using its
        // stored answers.
        if (isSubmitted) await AddonModAssign.invalidateContent(cmId, PRACTICE);
        // Lets the student look, which also compares the page with the expectations just set.
        await open();
        await play.settle();
        play.closeAll();
      },
    };
  },
});

/** Opens the parts of a submission: to edit them, or only to look at them. */
async function openParts(
  play: Play,
  assign: AddonModAssignAssign,
  submission: AddonModAssignSubmission,
  edit: boolean,
) {
  let text: AddonModAssignSubmissionOnlineTextComponent | undefined, files: CoreFileEntry[] | undefined;
  for (const plugin of submission.plugins ?? []) {
    const configs = AddonModAssignHelper.getPluginConfig(assign, 'assignsubmission', plugin.type);
    const properties = { assign, submission, plugin, configs, edit, allowOffline: true };
    if (plugin.type === 'onlinetext') {
      text = play.open(AddonModAssignSubmissionOnlineTextComponent, properties);
      await text.ngOnInit();
    }
    if (plugin.type === 'file') {
      const part = play.open(AddonModAssignSubmissionFileComponent, properties);
      await part.ngOnInit();
      // The same array as in the part and not a copy, so the changes made by `write` reach both.
      files = part.files;
    }
  }
  return {
    text,
    files,
    // Reads the parts when it is called, so it gives the new text and files after an edit.
    describe: () => describe(text?.text, files?.map((file) => CoreFile.getFileName(file) ?? '') ?? []),
  };
}

/**
 * Sorting makes the order of the files irrelevant: b.txt and a.txt give "a.txt,b.txt". It sorts in
 * place, which is harmless as the callers pass a new array from `map`.
 */
const describe = (text: string | undefined, files: string[]): string =>
  `${CoreTextUtils.cleanTags(text)} with ${files.sort().join() || 'no files'}`;

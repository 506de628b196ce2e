/*
 * Plays a teacher who grades on the demo site, and checks that the site ends up with what was
 * given last. `begin` picks an assignment and registers one work for each student and part, while
 * `onSite` reads the same parts back from the site. Each act opens the form, compares it with what
 * is expected, changes it and submits it up to three times. Both sides go through `toContents`, so
 * they can be compared as plain strings.
 */
import { findAssignment } from '../../../../demo-site/assignments/assignments';
import { gradeOf } from '../../../../demo-site/assignments/submissions';
import { gradeItems } from '../../../../demo-site/data/grades';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreTextUtils } from '@/core/services/text-utils';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import { AddonModAssignSubmissionComponent } from './components/submission/submission';
import { AddonModAssignFeedbackCommentsComponent } from './feedback/comments/comments';
import { AddonModAssignSubmissionReviewPage } from './pages/submission-review/submission-review';
import { AddonModAssign } from './services/assign';
import { ADDON_MOD_ASSIGN_SCHEMA } from './services/database';
import { AddonModAssignSyncCronHandler } from './services/handlers/sync-cron';
import { Assignments, PRACTICE } from './testing';

/** Members of one group. */
const STUDENTS = ['aino', 'bilal', 'chiara'];
const OUTCOME = 1000;

judge('the site has the grades, comments and outcomes that a teacher has given last', {
  username: 'teacher',
  schemas: [ADDON_MOD_ASSIGN_SCHEMA],
  syncs: [AddonModAssignSyncCronHandler],
  seeds: [1, 2],
  async begin(play) {
    const { demoSite } = play;
    demoSite.courses.find(({ id }) => id === PRACTICE)!.students = STUDENTS;
    const cmId = play.pickFrom([Assignments.ESSAY, Assignments.SCALE, Assignments.TEAM, Assignments.WORKFLOW]);
    const isTeam = cmId === Assignments.TEAM;
    const module = await CoreCourse.getModule(cmId, PRACTICE);
    const assign = findAssignment(demoSite, module.instance!);
    const onSite = (name: string): Record<Part, string> => {
      // A student without a grade gets -1 and an empty comment here, which `toContents` turns into
      // “no points” and empty quotes.
      const { grade = -1, comment = '' } = gradeOf(demoSite, assign, demoSite.user(name)) ?? {};
      const outcome = demoSite.state(gradeItems).find((item) => item.cmid === cmId && item.itemnumber === OUTCOME);
      return toContents(name, grade, comment, outcome?.points[name] ?? 0);
    };
    // the list of submissions has read it
    await AddonModAssign.listParticipants(assign.id);
    const works = Object.fromEntries(STUDENTS.map((name) => [name, mapParts((part) => play.add(onSite(name)[part]))]));
    /** Comments that were written, but not saved when the app ended. */
    const kept = new Map<string, string>();

    const open = async (name: string) => {
      const { id } = demoSite.user(name);
      const view = play.open(AddonModAssignSubmissionComponent, { courseId: PRACTICE, moduleId: cmId, submitId: id });
      view.ngOnInit();
      await play.until(() => view.loaded, 'the grade is shown');
      const { assign: record, attempt, grade } = view;
      const plugin = grade?.feedback?.plugins?.find(({ type }) => type === 'comments');
      // Without a form to grade in, the act changes nothing: `grade` closes the views and answers
      // false.
      if (!record || !attempt || !grade?.form || !plugin) return undefined;
      view.tabSelected({ id: 'grade', title: '', enabled: true });
      const comments = play.open(AddonModAssignFeedbackCommentsComponent, {
        assign: record,
        submission: attempt.userSubmission,
        plugin,
        userId: id,
        canEdit: true,
      });
      await comments.ngOnInit();
      const { form } = grade;
      // On a scale, 0 means that nothing is chosen, so it becomes “no points”. With points, a
      // grade of 0 stays “0 points”.
      const describe = () =>
        toContents(
          name,
          (form.scale && !Number(form.grade) ? '' : form.grade) ?? '',
          comments.text,
          form.outcomes[0]?.selectedId ?? 0,
        );
      for (const part of PARTS) {
        const shown = describe()[part];
        // A comment that was typed but not saved may be shown again. It is not what the site has,
        // so it isn't held against the work.
        if (kept.get(name) !== shown) play.expect(works[name][part], shown, 'the form');
      }
      return { view, form, comments, describe };
    };

    return {
      onSite: () => STUDENTS.flatMap((name) => Object.values(onSite(name))),
      acts: {
        async grade() {
          const name = play.pickFrom(STUDENTS);
          const opened = await open(name);
          if (opened) {
            const { view, form, comments, describe } = opened;
            const page = play.open(AddonModAssignSubmissionReviewPage, { submissionComponent: view });
            if (isTeam) form.applyToAll = !play.pick(2);
            for (let isSaved = false, tries = 0; !isSaved && tries < 3; tries++) {
              play.passTime();
              const before = describe();
              // What a whole group gets is typed anew, as the members may have other points and comments. Who only switches
              // off that it is for all takes back what still waits for the others.
              const points = (Number(form.grade ?? 0) + 1 + play.pick(100)) % 101;
              // The new points differ from the old ones as long as the pick stays below 100: 40
              // with a pick of 99 gives 140 % 101 = 39, and with a pick of 0 it gives 41.
              if (isTeam || play.pick(2)) form.grade = form.scale ? play.pick(5) : String(points);
              if (form.outcomes[0]) form.outcomes[0].selectedId = play.pick(4);
              if (form.applyToAll || play.pick(2)) {
                const text = `<p>${play.write()}</p>`;
                comments.editFeedback = async () => ({ assignfeedbackcomments_editor: text });
                kept.set(name, toContents(name, 0, text, 0).comment);
                await comments.editComment(new Event('click'));
              }
              const after = describe();
              // A comment kept from an earlier try counts as changed even if nothing was typed
              // now, as this submit sends it too.
              const changed = PARTS.filter((part) => after[part] !== before[part] || kept.get(name) === after[part]);
              // The contents begin with the name, so replacing its first occurrence is enough:
              // “aino: 40 points” becomes “bilal: 40 points”.
              const changes = (form.applyToAll ? STUDENTS : [name]).flatMap((member) =>
                changed.map((part): [PlayedWork, string] => [works[member][part], after[part].replace(name, member)]),
              );
              const submit = async () => {
                await page.submitGrade();
                return play.visited.includes('back');
              };
              // Nests the saves around a single submit: with changes a and b, b's save runs a's
              // save, which runs `submit`. Without changes, `submit` runs alone.
              isSaved = await changes.reduce(
                (act, [work, content]) =>
                  () =>
                    play.save(work, content, act),
                submit,
              )();
              if (isSaved) kept.delete(name);
              else if (!play.pick(3)) play.line = 'good';
            }
            await play.settle();
          }
          play.closeAll();
          return !!opened;
        },
      },
    };
  },
});

const PARTS = ['grade', 'comment', 'outcome'] as const;
type Part = (typeof PARTS)[number];

/**
 * The keys are written out, so the type check fails when `PARTS` gets a part that is missing here.
 */
const mapParts = <T>(toValue: (part: Part) => T): Record<Part, T> => ({
  grade: toValue('grade'),
  comment: toValue('comment'),
  outcome: toValue('outcome'),
});

/**
 * Grades go through `Number`, so that the text “40.00” from a form and the number 40 from the site
 * give the same content.
 */
const toContents = (name: string, grade: string | number, comment: string, outcome: number): Record<Part, string> => ({
  grade: `${name}: ${grade === '' || Number(grade) < 0 ? 'no' : Number(grade)} points`,
  comment: `${name}: “${CoreTextUtils.cleanTags(comment)}”`,
  outcome: `${name}: outcome ${outcome}`,
});

/*
 * Checks against a demo site that downloaded assignments can be used without a connection, and
 * that links and notifications lead to them. The download tests sign in as a student or a teacher,
 * prefetch, cut the connection and then read through the same services as the app. What they still
 * find must therefore have been stored by the prefetch. The last test replaces the navigation with
 * a spy, and checks which notifications are accepted and what is opened.
 */
import { TestBed } from '@angular/core/testing';
import { describe, expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreFilepool } from '@/core/services/filepool';
import { playConnection } from '@/testing/demo-site';
import { AddonModAssignSubmissionsSource } from '../../classes/submissions-source';
import { loadAttempt } from '../../components/submission/attempt';
import { AddonModAssignGrade } from '../../components/submission/grade';
import { ADDON_MOD_ASSIGN_COMPONENT, AddonModAssignSubmissionsFilter } from '../../constants';
import { Assignments, PRACTICE, useAssignments } from '../../testing';
import { AddonModAssign } from '../assign';
import { AddonModAssignIndexLinkHandler } from './index-link';
import { AddonModAssignPrefetchHandler } from './prefetch';
import { AddonModAssignPushClickHandler } from './push-click';

describe('downloads of assignments', () => {
  // `getFiles` answers an empty list when it fails, so an error shows up here as missing names and
  // not as a rejected promise.
  const getNames = async (cmId: number): Promise<(string | undefined)[]> =>
    (await AddonModAssignPrefetchHandler.getFiles(await CoreCourse.getModule(cmId, PRACTICE), PRACTICE)).map(
      ({ filename }) => filename,
    );

  it('hold the work of a student, and what it is about', async () => {
    const { site } = await useAssignments('bilal');
    const module = await CoreCourse.getModule(Assignments.ESSAY, PRACTICE);
    // For a student the lists are compared as they are, so a file that was listed twice would make
    // this fail.
    expect([
      await AddonModAssignPrefetchHandler.canUseCheckUpdates(module, PRACTICE),
      await getNames(Assignments.ESSAY),
      await getNames(Assignments.FILES),
    ]).toEqual([true, ['My bridge.pdf'], ['How to hold the camera.pdf']]);
    await AddonModAssignPrefetchHandler.prefetch(module, PRACTICE);
    // The status is kept by site, component and course module, so all three have to match those of
    // the download.
    expect(await CoreFilepool.getPackageStatus(site.getId(), ADDON_MOD_ASSIGN_COMPONENT, module.id)).toBe(
      CoreConstants.DOWNLOADED,
    );

    // From here on, the assignment, the status and the grade have to come from what the prefetch
    // has stored.
    playConnection('none');
    const assign = await AddonModAssign.getAssignment(PRACTICE, module.id);
    const status = await AddonModAssign.getSubmissionStatus(assign.id);
    const { grader, feedback } = await AddonModAssignGrade.load(assign, site.getUserId(), status, false);
    expect([grader?.fullname, feedback?.gradefordisplay]).toEqual(['Tomás Ribeiro', '61.00 / 100.00']);
  });

  it('let a teacher grade the whole class on a train', async () => {
    const { demoSite } = await useAssignments('teacher');
    const module = await CoreCourse.getModule(Assignments.ESSAY, PRACTICE);
    // Files are made unique by their URL, not by their name, so several students' files may share
    // one name. The sets compare just which names occur. The first answer is false because a
    // teacher can view the submissions of others.
    expect([
      await AddonModAssignPrefetchHandler.canUseCheckUpdates(module, PRACTICE),
      new Set(await getNames(module.id)),
    ]).toEqual([false, new Set(['My bridge.pdf'])]);
    await AddonModAssignPrefetchHandler.prefetch(module, PRACTICE);

    playConnection('none');
    // Drops the requests made by the prefetch, so that the check at the end sees just those made
    // after the connection was cut. Setting the length empties the array in place, and the demo
    // site keeps the same one.
    demoSite.received.length = 0;
    const source = new AddonModAssignSubmissionsSource(
      PRACTICE,
      module.id,
      AddonModAssignSubmissionsFilter.NEED_GRADING,
    );
    await source.loadAssignment();
    // Takes the first person who needs grading. An empty list would make this line throw, so it
    // also proves that the list was stored.
    const [{ submitid: userId }] = source.getItems()!;
    const assign = source.assign!;
    const viewer = { userId, isGrader: true, blindMarking: false };
    const status = await AddonModAssign.getSubmissionStatus(assign.id, { userId });
    // Loads the work and the grading form side by side, as both depend on the status read above
    // and not on each other.
    const [attempt, { form }] = await Promise.all([
      loadAttempt(assign, status, viewer),
      AddonModAssignGrade.load(assign, userId, status, true),
    ]);
    // 18 people are left by the filter, the first one's work is there, the form can be saved, and
    // no request has reached the site.
    expect([source.getItems()!.length, attempt.userSubmission.status, form?.canSave, demoSite.received]).toEqual([
      18,
      'submitted',
      true,
      [],
    ]);
  });

  it('know the people whose submission is that of their group', async () => {
    const { demoSite } = await useAssignments('teacher');
    // The prefetch also reads the profiles of group members who still need to submit, and not just
    // that of the person whose id is on the submission.
    await AddonModAssignPrefetchHandler.prefetch(await CoreCourse.getModule(Assignments.TEAM, PRACTICE), PRACTICE);
    playConnection('none');
    expect((await CoreUser.getProfile(demoSite.user('aino').id, PRACTICE)).fullname).toBe('Aino Virtanen');
  });
});

describe('ways to assignments', () => {
  it('lead from links and notifications', async () => {
    const { demoSite, site } = await useAssignments();
    const url = `${site.getURL()}/mod/assign/view.php?id=${Assignments.TEXT}`;
    // The spy answers in place of the real navigation, so no page is opened and the arguments can
    // be checked below.
    const openModule = vi
      .spyOn(TestBed.inject(CoreCourseHelperProvider), 'navigateToModule')
      .mockResolvedValue(undefined as never);
    // `courseid` is text here, while the expected call has the number, so the handler has to
    // convert it.
    const push = {
      notif: '1',
      kestrocomponent: 'mod_assign',
      name: 'assign_notification',
      contexturl: url,
      courseid: String(PRACTICE),
      site: site.getId(),
    };
    // The empty object leaves the notification as it is. The other three each break one condition:
    // the name, the component and the `notif` flag. This gives true, false, false, false.
    const handled = [{}, { name: 'other' }, { kestrocomponent: 'mod_quiz' }, { notif: 0 }].map((more) =>
      AddonModAssignPushClickHandler.handles({ ...push, ...more }),
    );
    expect([await Promise.all(handled), AddonModAssignIndexLinkHandler.handles(url)]).toEqual([
      [true, false, false, false],
      true,
    ]);

    // without a connection, the stored answers are shown
    demoSite.offline = true;
    // The handler drops the stored content before it navigates. A failure of that step must not
    // keep the assignment from being opened.
    await AddonModAssignPushClickHandler.handleClick(push);
    expect(openModule.mock.calls).toEqual([[Assignments.TEXT, { courseId: PRACTICE, siteId: site.getId() }]]);
  });
});

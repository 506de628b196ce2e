/*
 * Checks that a downloaded workshop can be used without a connection, who may download one during
 * the set-up, and that links open by either id. The two offline tests take the same path:
 * download, cut the connection, empty the list of what the demo site received, then read again
 * what the pages need. The list has to stay empty, as a request in it means that the download
 * missed something.
 */
import { TestBed } from '@angular/core/testing';
import { describe, expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { playConnection } from '@/testing/demo-site';
import { ADDON_MOD_WORKSHOP_COMPONENT } from '../../constants';
import { PRACTICE, useWorkshops, Workshops } from '../../testing';
import { AddonModWorkshop } from '../workshop';
import { AddonModWorkshopHelper } from '../workshop-helper';
import { AddonModWorkshopIndexLinkHandler } from './index-link';
import { AddonModWorkshopPrefetchHandler } from './prefetch';

describe('downloads of workshops', () => {
  const getModule = (cmId: number) => CoreCourse.getModule(cmId, PRACTICE);

  it('let a student assess on a train', async () => {
    const { site, demoSite } = await useWorkshops();
    const module = await getModule(Workshops.COMMENTS);
    // Compared as sets, because the reads behind the files run side by side and promise no order.
    expect(
      new Set((await AddonModWorkshopPrefetchHandler.getFiles(module, PRACTICE)).map(({ filename }) => filename)),
    ).toEqual(new Set(['My bridge.pdf', 'arch.svg']));
    await AddonModWorkshopPrefetchHandler.prefetch(module, PRACTICE);
    expect(await CoreFilepool.getPackageStatus(site.getId(), ADDON_MOD_WORKSHOP_COMPONENT, module.id)).toBe(
      CoreConstants.DOWNLOADED,
    );

    playConnection('none');
    // Drops the requests of the download itself, so that only those made after the cut count.
    demoSite.received.length = 0;
    const { id } = await AddonModWorkshop.getWorkshop(PRACTICE, module.id);
    const assessments = await AddonModWorkshopHelper.getReviewerAssessments(id, { cmId: module.id });
    const { form, submission } = await AddonModWorkshopHelper.getReviewerAssessmentById(id, assessments[0].id, {
      userId: site.getUserId(),
      cmId: module.id,
    });
    // The third value is undefined both for a missing submission and for one without a title, so
    // the student gets no title either way.
    expect([assessments.length, form?.dimenssionscount, submission?.title, demoSite.received]).toEqual([
      2,
      2,
      undefined,
      [],
    ]);
  });

  it('let a teacher evaluate the whole class there', async () => {
    const { demoSite } = await useWorkshops('teacher');
    const module = await getModule(Workshops.EVALUATION);
    await AddonModWorkshopPrefetchHandler.prefetch(module, PRACTICE);
    playConnection('none');
    demoSite.received.length = 0;
    const { id } = await AddonModWorkshop.getWorkshop(PRACTICE, module.id);
    const options = { cmId: module.id };
    // The download reads the reports group by group, so this also shows that group 92 was among
    // them.
    const { grades = [] } = await AddonModWorkshop.getGradesReport(id, { ...options, groupId: 92, page: 0 });
    const { submissionid, reviewedby = [] } = grades[3];
    await AddonModWorkshopHelper.getSubmissionById(id, submissionid!, options);
    const [{ reviewerid }] = await AddonModWorkshop.getSubmissionAssessments(id, submissionid!, options);
    // The reviewer is passed as the user, just as the download does for assessments that a
    // submission received.
    await AddonModWorkshopHelper.getReviewerAssessmentById(id, reviewedby[0].assessmentid, {
      ...options,
      userId: reviewerid,
    });
    expect(demoSite.received).toEqual([]);
  });

  // Both ask in the same phase; only the right to switch phases makes the difference.
  it.each([
    ['aino', false],
    ['teacher', true],
  ])('wait for the end of the set-up, except for those who end it: %s', async (username, expected) => {
    await useWorkshops(username);
    expect(await AddonModWorkshopPrefetchHandler.isDownloadable(await getModule(Workshops.SETUP), PRACTICE)).toBe(
      expected,
    );
  });
});

it('opens links to workshops by both of their ids', async () => {
  const { site } = await useWorkshops();
  const url = (query: string): string => `${site.getURL()}/mod/workshop/view.php?${query}`;
  // The spies keep the app from navigating and record where it would have gone.
  const open = vi
    .spyOn(TestBed.inject(CoreCourseHelperProvider), 'navigateToModule')
    .mockResolvedValue(undefined as never);
  const openInstance = vi
    .spyOn(TestBed.inject(CoreCourseHelperProvider), 'navigateToModuleByInstance')
    .mockResolvedValue(undefined as never);
  // The first query carries the id of the course module, the second that of the workshop. Split at
  // "=", "w=10161" gives the parameters { w: '10161' }; the handler has to turn the text into a
  // number.
  for (const query of ['id=9161', 'w=10161']) {
    const [{ action }] = await AddonModWorkshopIndexLinkHandler.getActions([site.getId()], url(query), {
      [query.split('=')[0]]: query.split('=')[1],
    });
    await action(site.getId());
  }
  // Only the first two arguments matter here, the id and the module's name.
  expect([
    open.mock.calls[0][0],
    openInstance.mock.calls[0].slice(0, 2),
    AddonModWorkshopIndexLinkHandler.featureName,
  ]).toEqual([9161, [10161, 'workshop'], 'CoreCourseModuleDelegate_AddonModWorkshop']);
});

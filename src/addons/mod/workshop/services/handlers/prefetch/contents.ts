/*
 * Reads a workshop the way its user would meet it in the current phase, which fills the cache and
 * gathers files and people on the way. `readFiles` comes first: it finds the workshop, the rights
 * and the groups, then the submissions and assessments that these open up. `readRest` builds on
 * the fields this leaves behind, adds reports, grades and single assessments, and ends with the
 * profiles of everyone gathered. Failures reach the caller, except those of the single
 * assessments.
 */
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreFileEntry, CoreWSFile } from '@/core/services/file-helper';
import { CoreGroups } from '@/core/services/groups';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { AddonModWorkshopPhase as Phase } from '../../../constants';
import type {
  AddonModWorkshopAccess,
  AddonModWorkshopAssessment,
  AddonModWorkshopReadOptions,
  AddonModWorkshopSubmission,
  AddonModWorkshopWorkshop,
} from '../../../types';
import { AddonModWorkshop } from '../../workshop';
import { AddonModWorkshopHelper } from '../../workshop-helper';

type Options = AddonModWorkshopReadOptions & { siteId: string };

/** What a user sees of a workshop in its phase. Whatever is read stays on the device. */
export class WorkshopContents {
  /**
   * Unset until `readFiles` has got it; `readRest` does nothing without it.
   */
  workshop?: AddonModWorkshopWorkshop;
  /** Those found so far, also when something can't be read. */
  readonly files: CoreWSFile[] = [];

  private access: AddonModWorkshopAccess = {};
  private canSubmit = false;
  private canAssess = false;
  /**
   * Stays empty for users who can't see all submissions. Otherwise there is one report to read for
   * each entry.
   */
  private groupIds: number[] = [];
  /** What the user has to assess. */
  private assessments: AddonModWorkshopAssessment[] = [];
  /**
   * Takes missing ids too, so that callers can pass optional fields as they are. `readRest`
   * filters them out before it asks for profiles.
   */
  private readonly userIds = new Set<number | null | undefined>();
  private readonly options: Options;

  constructor(
    private readonly module: CoreCourseModuleData,
    private readonly courseId: number,
    options: Options,
  ) {
    // The module's own id comes last and so wins over one in the given options.
    this.options = { ...options, cmId: module.id };
  }

  /** @param getIntroFiles Answers what the description shows. */
  async readFiles(getIntroFiles: (workshop: AddonModWorkshopWorkshop) => CoreWSFile[]): Promise<void> {
    const { options, courseId, module } = this;
    const { siteId } = options;
    const workshop = (this.workshop = await AddonModWorkshop.getWorkshop(courseId, module.id, options));
    const { id, phase } = workshop;
    // Added before the next request, so that these files are kept even if the rights can't be
    // read.
    this.addFiles(getIntroFiles(workshop), workshop.instructauthorsfiles, workshop.instructreviewersfiles);

    const [access, phases] = await Promise.all([
      AddonModWorkshop.getWorkshopAccessInformation(id, options),
      AddonModWorkshop.getUserPlanPhases(id, options),
    ]);
    this.access = access;
    this.canSubmit = AddonModWorkshopHelper.canSubmit(workshop, access, phases[Phase.PHASE_SUBMISSION].tasks);
    // Both flags have to be set before the reads below start, as `readReceivedAssessments` looks
    // at `canAssess` too.
    this.canAssess = phase >= Phase.PHASE_ASSESSMENT && AddonModWorkshopHelper.canAssess(workshop, access);
    if (access.canviewallsubmissions) {
      const { groups } = await CoreGroups.getActivityGroupInfo(workshop.coursemodule, false, undefined, siteId, true);
      // Without groups, 0 stands in, so that one report is still read: groups 92 and 93 give [92,
      // 93], none give [0].
      this.groupIds = groups.length ? groups.map((group) => group.id) : [0];
    }
    // A condition that isn't met leaves `false` in the list, which `Promise.all` accepts like a
    // finished read.
    await Promise.all([
      this.canSubmit && this.readOwnSubmission(workshop),
      access.canviewallsubmissions && phase >= Phase.PHASE_SUBMISSION && this.readAllSubmissions(id),
      this.canAssess && this.readAssessments(id),
    ]);
  }

  /** What pages show beside the files, and the people in it. To be called after `readFiles`. */
  async readRest(): Promise<void> {
    // Taken out only now, because `readFiles` replaces `access` and `assessments` instead of
    // filling them.
    const { workshop, access, assessments, options, courseId } = this;
    if (!workshop) return;
    const { id, phase } = workshop;
    await Promise.all([
      access.canviewallsubmissions && phase >= Phase.PHASE_SUBMISSION && this.readReports(id),
      phase === Phase.PHASE_CLOSED && AddonModWorkshop.getGrades(id, options),
      phase === Phase.PHASE_CLOSED &&
        access.canviewpublishedsubmissions &&
        AddonModWorkshop.getSubmissions(id, options),
      // if this fails, the list still has the assessment
      ...assessments.map((assessment) =>
        CoreUtils.ignoreErrors(AddonModWorkshop.getAssessment(id, assessment.id, options)),
      ),
    ]);
    // The profiles have to wait for the reports above, which add people as well.
    assessments.forEach(({ reviewerid, gradinggradeoverby, submission }) =>
      this.addPeople(reviewerid, gradinggradeoverby, submission?.authorid),
    );
    await CoreUser.prefetchProfiles(
      [...this.userIds].filter((userId) => !!userId),
      courseId,
      options.siteId,
    );
  }

  private async readOwnSubmission({ id, phase }: AddonModWorkshopWorkshop): Promise<void> {
    const { options } = this;
    const submission = await AddonModWorkshopHelper.getUserSubmission(id, options);
    // Comes before the check, so that the user's own profile is fetched even without a submission.
    this.addPeople((await CoreSites.getSite(options.siteId)).getUserId(), submission?.gradeoverby);
    if (!submission) return;
    this.addFiles(submission.contentfiles, submission.attachmentfiles);
    // Before the workshop is closed, authors get only their own submission here, not the
    // assessments of it.
    if (phase === Phase.PHASE_CLOSED) await this.readReceivedAssessments(id, submission);
  }

  private async readAllSubmissions(workshopId: number): Promise<void> {
    const submissions = await AddonModWorkshop.getSubmissions(workshopId, this.options);
    await Promise.all(
      submissions.map(async (submission) => {
        this.addFiles(submission.contentfiles, submission.attachmentfiles);
        await this.readReceivedAssessments(workshopId, submission);
      }),
    );
  }

  private async readReceivedAssessments(workshopId: number, { id }: AddonModWorkshopSubmission): Promise<void> {
    const { options } = this;
    const assessments = await AddonModWorkshop.getSubmissionAssessments(workshopId, id, options);
    await Promise.all(
      assessments.map(async (assessment) => {
        // Feedback and people are gathered for every assessment; the details below only if the
        // user may assess.
        this.addFeedbackOf(assessment);
        this.addPeople(assessment.reviewerid, assessment.gradinggradeoverby);
        if (!this.canAssess) return;
        // The user here is the reviewer of the assessment, not the one who downloads.
        await AddonModWorkshopHelper.getReviewerAssessmentById(workshopId, assessment.id, {
          ...options,
          userId: assessment.reviewerid,
        });
      }),
    );
  }

  private async readAssessments(workshopId: number): Promise<void> {
    this.assessments = await AddonModWorkshopHelper.getReviewerAssessments(workshopId, this.options);
    for (const assessment of this.assessments) {
      this.addFeedbackOf(assessment);
      // An assessment may come without its submission; `addFiles` takes the missing lists as
      // empty.
      this.addFiles(assessment.submission?.attachmentfiles, assessment.submission?.contentfiles);
    }
  }

  private async readReports(workshopId: number): Promise<void> {
    const reports = await Promise.all(
      this.groupIds.map((groupId) => AddonModWorkshop.fetchAllGradeReports(workshopId, { ...this.options, groupId })),
    );
    for (const { userid, submissiongradeoverby, reviewedby = [], reviewerof = [] } of reports.flat()) {
      // Takes both directions: those who reviewed this user and those whom this user reviewed.
      // Someone in several groups or reports is still kept once, as the ids form a set.
      this.addPeople(userid, submissiongradeoverby, ...[...reviewedby, ...reviewerof].map((one) => one.userid));
    }
  }

  private addFeedbackOf({ feedbackattachmentfiles, feedbackcontentfiles }: AddonModWorkshopAssessment): void {
    this.addFiles(feedbackattachmentfiles, feedbackcontentfiles);
  }

  /**
   * Leaves out files that lie on the device, since only those of the site can be downloaded.
   * Duplicates stay in the list.
   */
  private addFiles(...lists: (CoreFileEntry[] | undefined)[]): void {
    this.files.push(
      ...lists.flatMap((list) => list ?? []).filter((file): file is CoreWSFile => !CoreUtils.isFileEntry(file)),
    );
  }

  private addPeople(...userIds: (number | null | undefined)[]): void {
    userIds.forEach((userId) => this.userIds.add(userId));
  }
}

import { Component, Input, type OnChanges, type OnDestroy, type SimpleChanges } from '@angular/core';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreGroups, type CoreGroupInfo } from '@/core/services/groups';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { ADDON_MOD_LESSON_PAGE_NAME } from '../../constants';
import { AddonModLesson } from '../../services/lesson';
import type { AddonModLessonLessonWSData, AddonModLessonRetakesOverview, AddonModLessonStudent } from '../../types';

/** Pictures that are asked for at once. A course can have thousands of people. */
const PICTURES_AT_ONCE = 20;

/** A number about all retakes, in words; absent when there is none. */
export interface AddonModLessonStatistic {
  /** Key of its name. */
  name: string;
  value?: string;
}

/** How people have done in a lesson: all of them, or a group. */
@Component({
  selector: 'addon-mod-lesson-reports',
  templateUrl: './reports.html',
  styleUrl: './reports.scss',
  standalone: false,
})
export class AddonModLessonReportsComponent implements OnChanges, OnDestroy {
  /** The reports are read again whenever this changes. */
  @Input({ required: true }) lesson!: AddonModLessonLessonWSData;
  @Input() courseId = 0;
  /** The group to begin with. */
  @Input() group = 0;

  groupInfo?: CoreGroupInfo;
  /** Absent when nobody has taken the lesson. */
  students?: AddonModLessonStudent[];
  scores: AddonModLessonStatistic[] = [];
  times: AddonModLessonStatistic[] = [];
  /** What to say when nobody of the chosen group has taken the lesson. */
  selectedGroupEmptyMessage = '';
  /** Whether the reports could not be loaded. */
  hasFailed = false;
  loaded = false;

  private isDestroyed = false;

  ngOnChanges({ lesson }: SimpleChanges): void {
    if (lesson) void this.fetchReportData();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
  }

  /** Shows another group. When that fails, the old one stays. */
  async groupChanged(groupId: number): Promise<void> {
    const before = this.group;
    await this.showErrors(
      () => this.setGroup(groupId),
      () => {
        if (this.group === groupId) this.group = before;
      },
    );
  }

  async retry(refresher: CoreRefresher): Promise<void> {
    await this.fetchReportData();
    await refresher.complete();
  }

  openRetake(userId: number): void {
    void CoreNavigator.navigateToSitePath(
      `${ADDON_MOD_LESSON_PAGE_NAME}/${this.courseId}/${this.lesson.coursemodule}/user-retake/${userId}`,
    );
  }

  private async fetchReportData(): Promise<void> {
    await this.showErrors(
      async () => {
        this.groupInfo = await CoreGroups.getActivityGroupInfo(this.lesson.coursemodule);
        await this.setGroup(CoreGroups.validateGroupId(this.group, this.groupInfo));
        this.hasFailed = false;
      },
      () => (this.hasFailed = true),
    );
    this.loaded = true;
  }

  private async setGroup(groupId: number): Promise<void> {
    const { id, coursemodule: cmId } = this.lesson;
    this.group = groupId;
    const overview = await AddonModLesson.getRetakesOverview(id, { groupId, cmId });
    // the user has chosen another one meanwhile
    if (this.group !== groupId) return;

    const name = groupId ? this.groupInfo?.groups.find((group) => group.id === groupId)?.name : undefined;
    this.selectedGroupEmptyMessage = name
      ? Translate.instant('addon.mod_lesson.nolessonattemptsgroup', { $a: name })
      : '';
    this.students =
      overview &&
      (overview.students ?? []).map((student) => ({
        ...student,
        bestgrade: CoreTextUtils.roundToDecimals(student.bestgrade, 2),
      }));
    void this.loadPictures(this.students);
    this.scores = overview?.lessonscored ? getScores(overview) : [];
    this.times = overview ? getTimes(overview) : [];
  }

  private async loadPictures(students: AddonModLessonStudent[] = []): Promise<void> {
    for (
      let first = 0;
      first < students.length && students === this.students && !this.isDestroyed;
      first += PICTURES_AT_ONCE
    ) {
      await Promise.all(
        students.slice(first, first + PICTURES_AT_ONCE).map(async (student) => {
          // if the profile can't be read, the name is shown without a picture
          const profile = await CoreUser.getProfile(student.id, this.courseId, true).catch(() => undefined);
          student.profileimageurl = profile?.profileimageurl;
        }),
      );
    }
  }

  private async showErrors(work: () => Promise<void>, undo?: () => void): Promise<void> {
    try {
      await work();
    } catch (error) {
      undo?.();
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'Error getting report.');
    }
  }
}

function getScores({
  numofattempts,
  avescore,
  highscore,
  lowscore,
}: AddonModLessonRetakesOverview): AddonModLessonStatistic[] {
  const format = (score?: number | null): string | undefined =>
    CoreUtils.notNullOrUndefined(score)
      ? Translate.instant('core.percentagenumber', {
          $a: CoreUtils.formatFloat(CoreTextUtils.roundToDecimals(score, 2)),
        })
      : undefined;
  return [
    { name: 'addon.mod_lesson.averagescore', value: numofattempts ? format(avescore) : undefined },
    { name: 'addon.mod_lesson.highscore', value: format(highscore) },
    { name: 'addon.mod_lesson.lowscore', value: format(lowscore) },
  ];
}

function getTimes({
  numofattempts,
  avetime,
  hightime,
  lowtime,
}: AddonModLessonRetakesOverview): AddonModLessonStatistic[] {
  const format = (time?: number | null): string | undefined =>
    CoreUtils.notNullOrUndefined(time) ? CoreTime.formatTime(time) : undefined;
  // the site gives the time of all retakes together
  const average =
    numofattempts && CoreUtils.notNullOrUndefined(avetime) ? Math.floor(avetime / numofattempts) : undefined;
  return [
    { name: 'addon.mod_lesson.averagetime', value: format(average) },
    { name: 'addon.mod_lesson.hightime', value: format(hightime) },
    { name: 'addon.mod_lesson.lowtime', value: format(lowtime) },
  ];
}

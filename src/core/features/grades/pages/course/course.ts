import { type AfterViewInit, Component, ElementRef, inject, type OnDestroy } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { getIconSrcByName } from '@/core/directives/icon';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { whenProcessorIdle } from '@/core/singletons/idle';
import { CoreTime } from '@/core/singletons/time';
import { adjustLeaderSpans } from '../../classes/leader-spans';
import { type CoreGradesCourseSwipeManager, createSwipeManager } from '../../classes/swipe-managers';
import { CoreGrades } from '../../services/grades';
import { CoreGradesHelper } from '../../services/grades-helper';
import type { CoreGradesDisplayColumn, CoreGradesDisplayRow } from '../../types';

/** The columns that are listed in the details of a row, in this order. */
const DETAILS = [
  'weight',
  'grade',
  'range',
  'percentage',
  'lettergrade',
  'rank',
  'average',
  'feedback',
  'contributiontocoursetotal',
] as const satisfies (keyof CoreGradesDisplayRow)[];

/** How many rows are added at once. A slow phone can draw that many without a visible delay. */
const ROWS_AT_ONCE = 5;

/** The grades of a user in a course. */
@Component({
  selector: 'page-core-grades-course',
  templateUrl: './course.html',
  styleUrl: './course.scss',
  standalone: false,
})
export class CoreGradesCoursePage implements AfterViewInit, OnDestroy {
  courseId!: number;
  userId!: number;
  /** Id of the grade item that is opened at the start, and to which the page scrolls. */
  gradeId?: number;
  columns: CoreGradesDisplayColumn[] = [];
  /** All columns except the names. */
  columnsBesideName: CoreGradesDisplayColumn[] = [];
  /** The columns that are shown even on narrow screens. */
  summaryColumns: CoreGradesDisplayColumn[] = [];
  rows: CoreGradesDisplayRow[] = [];
  /** Index of the last row that is drawn already, even if the user has not scrolled there. */
  drawnRow = -1;
  totalColumnsSpan = 0;
  title = '';
  loaded = false;
  /** Whether the table could not be loaded, and there is no old one to show. */
  hasFailed = false;
  /** Whether the site is older than 4.1. Its reports have another structure. */
  useLegacyLayout = false;
  withinSplitView = false;
  swipeManager?: CoreGradesCourseSwipeManager;

  readonly detailNames = DETAILS;
  readonly expandLabel = Translate.instant('core.expand');
  readonly collapseLabel = Translate.instant('core.collapse');

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly logView = CoreTime.once(() => void this.performLogView());

  constructor() {
    const route = inject(ActivatedRoute);
    try {
      const site = CoreSites.getRequiredCurrentSite();
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.userId = CoreNavigator.getRouteNumberParam('userId', { route }) ?? site.getUserId();
      this.gradeId = CoreNavigator.getRouteNumberParam('gradeId', { route });
      this.useLegacyLayout = !site.isVersionGreaterEqualThan('4.1');
      this.swipeManager = createSwipeManager(route, this.courseId);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  /** Whether only the most important columns are shown. The others are in the details of each row. */
  get showSummary(): boolean {
    return CoreScreen.isMobile || this.withinSplitView;
  }

  async ngAfterViewInit(): Promise<void> {
    if (!this.courseId) return;
    this.withinSplitView = !!this.element.parentElement?.closest('core-split-view');
    await this.swipeManager?.start();
    await this.fetchInitialGrades();
    this.loaded = true;
    void this.drawRest();
  }

  ngOnDestroy(): void {
    this.swipeManager?.destroy();
  }

  rowAriaLabel(row: CoreGradesDisplayRow): string | undefined {
    if (!row.expandable || !this.showSummary) return undefined;
    return `${row.expanded ? this.collapseLabel : this.expandLabel} ${row.ariaLabel}`;
  }

  /**
   * Whether a value has to be shown as HTML. Most values are plain numbers, and treating thousands of them as HTML
   * would make long tables slow.
   */
  hasMarkup(value?: string): boolean {
    return !!value && /[<&]/.test(value);
  }

  /** The address of an icon for use in styles. Hundreds of icon elements would make long tables slow. */
  iconUrl(name: string): string {
    return `url("${getIconSrcByName(name) ?? ''}")`;
  }

  toggleRow(row: CoreGradesDisplayRow, expand = !row.expanded): void {
    if (!this.rows.length || !this.columns.length || expand === !!row.expanded) return;
    row.expanded = expand;
    adjustLeaderSpans(this.rows, row, this.columns.length, this.useLegacyLayout);
  }

  async refreshGrades(refresher?: CoreRefresher): Promise<void> {
    // if one of these fails, the old table stays
    await CoreUtils.ignoreErrors(CoreGrades.invalidateCourseGradesData(this.courseId, this.userId));
    await CoreUtils.ignoreErrors(this.fetchGrades());
    void refresher?.complete();
  }

  private async fetchInitialGrades(): Promise<void> {
    try {
      await this.fetchGrades();
      await this.goToGrade();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading course');
      this.columns = [];
      this.rows = [];
      this.hasFailed = true;
    }
  }

  private async fetchGrades(): Promise<void> {
    const { columns, rows } = await CoreGradesHelper.formatGradesTable(
      await CoreGrades.getCourseGradesTable(this.courseId, this.userId),
    );
    this.hasFailed = false;
    this.title = this.swipeManager?.getPageTitle() ?? rows[0]?.gradeitem ?? Translate.instant('core.grades.grades');
    this.columns = columns;
    this.columnsBesideName = columns.slice(1);
    this.summaryColumns = this.columnsBesideName.filter(({ hiddenPhone }) => !hiddenPhone);
    this.rows = rows;
    this.totalColumnsSpan = columns.reduce((total, { colspan }) => total + colspan, 0);
    this.logView();
  }

  private async goToGrade(): Promise<void> {
    const { gradeId } = this;
    const index = gradeId ? this.rows.findIndex(({ id }) => id === gradeId) : -1;
    this.gradeId = undefined;
    if (index < 0) return;

    this.toggleRow(this.rows[index], true);
    this.drawnRow = index;
    this.loaded = true;
    await CoreUtils.nextTick();
    await CoreDom.scrollToElement(this.element, `#grade-${gradeId}`);
  }

  /** Draws the other rows while the browser has nothing else to do. So they are there when the user scrolls fast. */
  private async drawRest(): Promise<void> {
    while (this.drawnRow < this.rows.length - 1) {
      await whenProcessorIdle();
      // on another page, the other rows are not needed; they are drawn when the user scrolls to them
      if (!this.element.checkVisibility()) return;
      this.drawnRow += ROWS_AT_ONCE;
    }
  }

  private async performLogView(): Promise<void> {
    const { courseId, userId, title } = this;
    const isOwn = userId === CoreSites.getCurrentSiteUserId();
    // if the site can't be told, the page works all the same
    await CoreUtils.ignoreErrors(CoreGrades.logCourseGradesView(courseId, userId));
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'gradereport_user_view_grade_report',
      name: title,
      data: { id: courseId, userid: userId, category: 'grades' },
      url: `/grade/report/user/index.php?id=${courseId}${isOwn ? '' : `&userid=${userId}`}`,
    });
  }
}

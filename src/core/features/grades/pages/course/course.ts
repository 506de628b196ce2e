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
import { Translate, Zone } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreTime } from '@/core/singletons/time';
import { adjustLeaderSpans } from '../../classes/leader-spans';
import { type CoreGradesCourseSwipeManager, createSwipeManager } from '../../classes/swipe-managers';
import { CoreGrades } from '../../services/grades';
import { CoreGradesHelper } from '../../services/grades-helper';
import type { CoreGradesDisplayColumn, CoreGradesDisplayRow } from '../../types';

/** What the details of a row tell, in this order. */
const DETAILS = [
  'weight', 'grade', 'range', 'percentage', 'lettergrade', 'rank', 'average', 'feedback', 'contributiontocoursetotal',
] as const satisfies (keyof CoreGradesDisplayRow)[];

/** As many as a slow phone draws between two frames. */
const ROWS_AT_ONCE = 5;

/** Not all browsers know when they have nothing to do. */
const whenIdle = (run: () => void): unknown => (globalThis.requestIdleCallback ?? ((callback: () => void) => setTimeout(callback, 50)))(run);

/** What a user has reached in a course. */
@Component({ selector: 'page-core-grades-course', templateUrl: './course.html', styleUrl: './course.scss', standalone: false })
export class CoreGradesCoursePage implements AfterViewInit, OnDestroy {
  courseId!: number;
  userId!: number;
  /** The row to open and to go to, once. */
  gradeId?: number;
  columns: CoreGradesDisplayColumn[] = [];
  /** All but the one with the names. */
  columnsBesideName: CoreGradesDisplayColumn[] = [];
  /** Those of them that there is always room for. */
  summaryColumns: CoreGradesDisplayColumn[] = [];
  rows: CoreGradesDisplayRow[] = [];
  /** Index of the row up to which the table is drawn, wherever the user is. */
  drawnRow = -1;
  totalColumnsSpan = 0;
  title = '';
  loaded = false;
  /** Whether there is no table because it could not be loaded. */
  hasFailed = false;
  /** Whether the site is older than 4.1, whose reports are built in another way. */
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

  /** Whether there is room for the most important columns only. The others are in the details of each row. */
  get showSummary(): boolean {
    return CoreScreen.isMobile || this.withinSplitView;
  }

  async ngAfterViewInit(): Promise<void> {
    if (!this.courseId) return;
    this.withinSplitView = !!this.element.parentElement?.closest('core-split-view');
    await this.swipeManager?.start();
    await this.fetchInitialGrades();
    this.loaded = true;
    this.drawRest();
  }

  ngOnDestroy(): void {
    this.swipeManager?.destroy();
  }

  rowAriaLabel(row: CoreGradesDisplayRow): string | undefined {
    if (!row.expandable || !this.showSummary) return undefined;
    return `${row.expanded ? this.collapseLabel : this.expandLabel} ${row.ariaLabel}`;
  }

  /** Most values are plain numbers. To clean thousands of them as HTML would make long tables slow. */
  hasMarkup(value?: string): boolean {
    return !!value && /[<&]/.test(value);
  }

  /** For icons that are drawn by the style sheet: hundreds of elements with an icon each would make long tables slow. */
  iconUrl(name: string): string {
    return `url("${getIconSrcByName(name) ?? ''}")`;
  }

  toggleRow(row: CoreGradesDisplayRow, expand = !row.expanded): void {
    if (!this.rows.length || !this.columns.length || expand === !!row.expanded) return;
    row.expanded = expand;
    adjustLeaderSpans(this.rows, row, this.columns.length, this.useLegacyLayout);
  }

  async refreshGrades(refresher?: CoreRefresher): Promise<void> {
    // the table that is there stays when one of them fails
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
    const { columns, rows } = await CoreGradesHelper.formatGradesTable(await CoreGrades.getCourseGradesTable(this.courseId, this.userId));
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

  /** Draws on while nothing else happens, so that who scrolls fast finds the rows there. */
  private drawRest(): void {
    if (this.drawnRow >= this.rows.length - 1) return;
    whenIdle(() => {
      if (!this.element.checkVisibility()) return; // the user has gone on; rows that are wanted later come as they are reached
      Zone.run(() => this.drawnRow += ROWS_AT_ONCE);
      this.drawRest();
    });
  }

  private async performLogView(): Promise<void> {
    const { courseId, userId, title } = this;
    const isOwn = userId === CoreSites.getCurrentSiteUserId();
    await CoreUtils.ignoreErrors(CoreGrades.logCourseGradesView(courseId, userId)); // the page works without
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'gradereport_user_view_grade_report',
      name: title,
      data: { id: courseId, userid: userId, category: 'grades' },
      url: `/grade/report/user/index.php?id=${courseId}${isOwn ? '' : `&userid=${userId}`}`,
    });
  }
}

/*
 * Draws the grades of one user as rows of HTML cells, in the layout that fits the version of the
 * site. The entry point is draw, which sets depth before it draws anything, because the widths of
 * all names depend on it. Items and totals become single rows; drawCategory wraps them between a
 * heading and a total, first for each category and then for the course as the outermost one. The
 * functions at the end format percentages and averages and are exported for use elsewhere.
 */
import { THEME_IMAGE_PATH } from '@/protocol';
import type { CoreGradesReportCell, CoreGradesReportRow, CoreGradesReportTable } from '@/core/features/grades/types';
import type { SiteCourse } from '../data/courses';
import type { SiteGradeItem } from '../data/grades';
import { fullName, type SiteUser } from '../data/users';
import { toHtml } from '../escape';
import type { DemoSite } from '../site';

/** Since release 4.1, the table has another structure. */
const NEW_SINCE = 2022112800;
/** Number of columns: the name of the item, and its values. */
const COLUMNS = 5;

/**
 * The grades of a user in a course as the table that sites send. A vertical bar on the left shows what belongs to a
 * category.
 */
export class GradesTable {
  /**
   * Decides where the vertical bar goes and whether names show their type.
   */
  private readonly isOld: boolean;
  /**
   * How many columns the names take. Each category is indented by one column more than the category that contains it.
   */
  private depth = 2;

  constructor(
    private readonly site: DemoSite,
    private readonly course: SiteCourse,
    private readonly user: SiteUser,
  ) {
    this.isOld = Number(site.version) < NEW_SINCE;
  }

  draw(items: SiteGradeItem[]): CoreGradesReportTable {
    const { course, user } = this;
    // Items without a category contribute nothing, and the set keeps the categories in the order
    // of their first item.
    const names = [...new Set(items.flatMap(({ category }) => category ?? []))];
    // One level of categories is supported: names take three columns with categories and two
    // without.
    this.depth = names.length ? 3 : 2;
    // Ids join the course and the position: the first category of course 7 is 71. The course
    // itself takes 0, hence 70.
    const parts = names.map((name, index) => {
      const inside = items.filter(({ category }) => category === name);
      return this.drawCategory(
        `${course.id}${index + 1}`,
        name,
        inside,
        inside.map((item) => this.drawItem(item, 3)),
        2,
      );
    });
    // Categories come first, then the items that belong to none, whatever their order in the
    // input.
    const rows = [...parts.flat(), ...items.filter(({ category }) => !category).map((item) => this.drawItem(item, 2))];
    // The course is drawn as a category at level 1. Its total averages all items directly, not the
    // totals of the categories.
    return {
      courseid: course.id,
      userid: user.id,
      userfullname: fullName(user),
      maxdepth: this.depth,
      tabledata: this.drawCategory(`${course.id}0`, course.fullname, items, rows, 1),
    };
  }

  /**
   * A category with its total. On older sites, the vertical bar begins in the row of the name, and on newer ones in a
   * row of its own.
   */
  private drawCategory(
    id: string,
    name: string,
    items: SiteGradeItem[],
    inside: CoreGradesReportRow[],
    level: number,
  ): CoreGradesReportRow[] {
    const total = this.drawTotal(id, level === 1 ? 'Course total' : 'Category total', items, level + 1);
    // The heading spans the rest of the table. At level 1 with a depth of 2 that is 6 columns, or
    // 5 on older sites, where the bar takes one column of the same row.
    const width = COLUMNS + this.depth - level - (this.isOld ? 1 : 0);
    // The bar covers the rows inside plus two: the total, and the row in which the bar itself
    // begins. With 3 rows inside it spans 5.
    const leader = { class: `level${level} b1t b2b b1l`, rowspan: inside.length + 2 };
    const itemname = this.drawName(
      `cat_${id}`,
      level,
      'category b1b b1t',
      'Category',
      '<i class="icon fa fa-folder fa-fw" title="Category"></i>',
      toHtml(name),
      width,
    );
    return this.isOld ? [{ itemname, leader }, ...inside, total] : [{ itemname }, { leader }, ...inside, total];
  }

  private drawItem(item: SiteGradeItem, level: number): CoreGradesReportRow {
    const { site, user, depth } = this;
    const module = item.cmid === undefined ? undefined : site.module(item.cmid).module;
    const name = module
      ? `<a class="gradeitemheader" href="${site.url}/mod/${module.modname}/view.php?id=${module.id}">${toHtml(module.name)}</a>`
      : toHtml(item.name);
    const icon = this.icon(module ? `mod_${module.modname}/1/monologo` : 'core/1/i/manual_item');
    const points = item.points[user.username];
    // Reaching the pass grade exactly is a pass. Without a pass grade or points, the item counts
    // as neither passed nor failed.
    const isFailed = item.pass !== undefined && points !== undefined && points < item.pass;
    const result = item.pass === undefined || points === undefined ? '' : isFailed ? 'gradefail' : 'gradepass';
    // An empty result stays empty text here, so no icon is put before the grade.
    const mark = result && `<i class="icon fa fa-${isFailed ? 'times' : 'check'} fa-fw" title=""></i>`;
    // Feedback is shown only once there are points. The name fills the columns its level leaves
    // over: at depth 3, an item at level 2 spans two columns and one at level 3 spans one.
    return {
      itemname: this.drawName(
        `row_${item.id}`,
        level,
        'item b1b',
        module?.modname ?? 'Manual item',
        icon,
        name,
        depth - level + 1,
      ),
      ...cells(
        level,
        {
          grade: mark + (points?.toFixed(2) ?? '-'),
          range: `0&ndash;${item.max}`,
          percentage: formatPercentage(points, item.max),
          feedback: (points !== undefined && item.feedback) || '&nbsp;',
        },
        result,
      ),
    };
  }

  private drawTotal(id: string, name: string, items: SiteGradeItem[], level: number): CoreGradesReportRow {
    const { user, depth } = this;
    // Grade and percentage show the same average, because totals always run from 0 to 100.
    return {
      itemname: this.drawName(
        `row_${id}`,
        level,
        'baggb',
        'Aggregation',
        this.icon('core/1/i/agg_mean'),
        name,
        depth - level + 1,
      ),
      ...cells(level, {
        grade: formatTotal(items, user),
        range: '0&ndash;100',
        percentage: formatTotal(items, user, ' %'),
        feedback: '&nbsp;',
      }),
    };
  }

  /** Since release 4.1, the type of an item is shown above its name. */
  private drawName(
    id: string,
    level: number,
    classes: string,
    type: string,
    icon: string,
    name: string,
    colspan: number,
  ): CoreGradesReportCell {
    // Links already carry the gradeitemheader class, so only plain names are wrapped.
    const title = name.startsWith('<a') ? name : `<span class="gradeitemheader">${name}</span>`;
    return {
      id: `${id}_${this.user.id}`,
      class: `level${level} ${classes} column-itemname`,
      colspan,
      content: this.isOld ? icon + title : `<div><span class="small">${type}</span>${icon}${title}</div>`,
    };
  }

  private icon(name: string): string {
    return `<img class="icon itemicon" alt="" src="${this.site.url}${THEME_IMAGE_PATH}/boost/${name}">`;
  }
}

function cells(
  level: number,
  contents: Partial<Record<keyof CoreGradesReportRow, string>>,
  result = '',
): CoreGradesReportRow {
  // The result becomes a class of the grade cell alone; the other cells ignore it.
  return Object.fromEntries(
    Object.entries(contents).map(([name, content]) => [
      name,
      { class: `level${level} ${name === 'grade' ? result : ''} column-${name}`, content },
    ]),
  );
}

export const formatPercentage = (points: number | undefined, max: number): string =>
  points === undefined ? '-' : `${((points / max) * 100).toFixed(2)} %`;

/** The average of all graded items, with a maximum of 100. */
export function formatTotal(items: SiteGradeItem[], { username }: SiteUser, unit = ''): string {
  // Ungraded items are dropped instead of counted as zero, while 0 points do count.
  const shares = items.flatMap(({ points, max }) =>
    points[username] === undefined ? [] : [(points[username] / max) * 100],
  );
  // Items weigh the same whatever their maximum: 15 of 20 and 5 of 10 give 75 and 50, so 62.50.
  // The dash for no grades gets no unit.
  return shares.length ? (shares.reduce((sum, share) => sum + share, 0) / shares.length).toFixed(2) + unit : '-';
}

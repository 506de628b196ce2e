import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreAppProvider } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import type {
  CoreGradesDisplayRow,
  CoreGradesItemType,
  CoreGradesReportCell,
  CoreGradesReportColumn,
  CoreGradesReportRow,
  CoreGradesRowIcon,
  CoreGradesRowTexts,
  CoreGradesSummaryRow,
} from '../../types';

type TextColumn = keyof CoreGradesRowTexts;

/** The kinds of items, by the icons that the site puts before their names. The first match counts. */
const ICONS: { marks: string[]; itemtype: CoreGradesItemType; icon: string; alt: string }[] = [
  { marks: ['/agg_mean'], itemtype: 'agg_mean', icon: 'kestro-agg_mean', alt: 'core.grades.aggregatemean' },
  { marks: ['/agg_sum'], itemtype: 'agg_sum', icon: 'kestro-agg_sum', alt: 'core.grades.aggregatesum' },
  {
    marks: ['/outcomes', 'fa-tasks', 'fa-list-check'],
    itemtype: 'outcome',
    icon: 'fas-list-check',
    alt: 'core.grades.outcome',
  },
  {
    marks: ['i/folder', 'fa-folder', 'category-content'],
    itemtype: 'category',
    icon: 'fas-folder',
    alt: 'core.grades.category',
  },
  { marks: ['/manual_item', 'fa-square-o'], itemtype: 'manual', icon: 'far-square', alt: 'core.grades.manualitem' },
  { marks: ['/calc', 'fa-calculator'], itemtype: 'calc', icon: 'fas-calculator', alt: 'core.grades.calculatedgrade' },
];

/**
 * Icons of activities with a single colour. On other pages, the site is asked for white ones, but in reports it sends
 * these.
 */
const ONE_COLOUR = /\/monologo$/;

/** A link to an activity, in the HTML of an item's name. */
const MODULE_LINK = /href="([^"]*\/mod\/[^"/|^]*\/[^".|^]*\.php[^"]*)"/;

/** Sets the icon and the kind of an item. */
export async function setRowIconAndType(row: CoreGradesRowIcon, html: string): Promise<void> {
  const name = html.replace('%2F', '/').replace('%2f', '/');
  const known = ICONS.find(({ marks }) => marks.some((mark) => name.includes(mark)));
  const set = (itemtype: CoreGradesItemType, alt: string, icon?: string): void => {
    Object.assign(row, { itemtype, icon, iconAlt: Translate.instant(alt) });
  };

  if (known) {
    set(known.itemtype, known.alt, known.icon);
  } else if (name.includes('/mod/')) {
    await setModuleIcon(row, name);
  } else if ((row.rowspan ?? 0) > 1) {
    set('category', 'core.grades.category', 'fas-cubes');
  } else if (name.includes('src=')) {
    set('unknown', 'core.unknown');
    row.image = /src="([^"]*)"/.exec(name)?.[1];
  } else if (name.includes('<i ')) {
    set('unknown', 'core.unknown', /<i [^>]*class="(?:[^"]*? )??(fa-[a-z0-9-]+)/.exec(name)?.[1] ?? '');
  }
}

/** Adds those classes of a cell to its row that apply to the whole row. */
export function setRowStyleClasses(row: { rowclass?: string }, classes?: string | null): void {
  const tokens = (classes ?? '').split(/\s+/);
  const level = tokens.map((token) => /^level(\d+)$/.exec(token)?.[1]).find((number) => !!number) ?? 0;
  row.rowclass = `${row.rowclass ?? ''} ${Number(level) % 2 ? 'odd' : 'even'}`.trim();
  if (tokens.some((token) => ['category', 'baggb', 'baggt'].includes(token))) row.rowclass += ' core-bold';
}

/** @param useLegacyLayout Whether the site is older than 4.1. Its reports have another structure. */
export async function formatGradeRowForTable(
  tableRow: CoreGradesReportRow,
  useLegacyLayout: boolean,
): Promise<CoreGradesDisplayRow> {
  const { itemname, leader, grade } = tableRow;
  const row: CoreGradesDisplayRow = {};
  if (leader && !useLegacyLayout) {
    Object.assign(row, { itemtype: 'leader', rowspan: leader.rowspan });
    setRowStyleClasses(row, leader.class);
    return row;
  }

  if (itemname && hasContent(itemname)) {
    row.id = readItemId(itemname);
    row.colspan = itemname.colspan;
    row.rowspan = leader?.rowspan ?? 1;
    await setRowIconAndType(row, itemname.content);
    setRowStyleClasses(row, itemname.class);
    row.rowclass += readVisibility(itemname.class);
    row.gradeitem = formatItemName(removeFirstSpan(itemname.content, useLegacyLayout));
  }
  Object.assign(row, formatTexts(tableRow));
  if (grade && hasContent(grade)) setGrade(row, grade);

  if (row.itemtype !== 'category') {
    row.expandable = true;
    row.expanded = false;
    row.detailsid = `grade-item-${row.id}-details`;
    const grade = CoreTextUtils.cleanTags(row.grade, { singleLine: true, trim: true });
    row.ariaLabel = [row.gradeitem, grade && `(${grade})`].filter((part) => !!part).join(' ');
  }
  return row;
}

export async function formatGradeRow({ itemname, ...texts }: CoreGradesReportRow): Promise<CoreGradesSummaryRow> {
  const row: CoreGradesSummaryRow = { rowclass: '', ...formatTexts(texts) };
  if (itemname && hasContent(itemname)) {
    await setRowIconAndType(row, itemname.content);
    row.link = getModuleLink(itemname.content);
    row.rowclass += readVisibility(itemname.class);
    row.itemname = formatItemName(itemname.content);
  }
  return row;
}

/** The address of the activity to which an item's name links; false for items that are no activity. */
export function getModuleLink(html: string): string | false {
  const href = CoreDomUtils.toDom(html)[0]?.getAttribute('href');
  return href?.includes('/mod/') ? href : false;
}

/** The address of the activity that a row of the report links to. */
export function findModuleLink({ itemname }: CoreGradesReportRow): string | undefined {
  const href = MODULE_LINK.exec(itemname?.content ?? '')?.[1];
  return href && CoreTextUtils.decodeHTMLEntities(href);
}

/** Reads the id of the grade item from the id of a cell. */
export function readItemId({ id = '' }: CoreGradesReportCell): number | undefined {
  return parseInt(id.split('_')[1], 10) || undefined;
}

async function setModuleIcon(row: CoreGradesRowIcon, name: string): Promise<void> {
  const module = /mod\/([^/]*)\//.exec(name)?.[1];
  if (!module) return;

  const src = CoreDomUtils.convertToElement(name).querySelector('img')?.getAttribute('src') ?? undefined;
  Object.assign(row, {
    itemtype: 'mod',
    itemmodule: module,
    iconAlt: CoreCourse.translateModuleName(module) || '',
    image: await CoreCourseModuleDelegate.getModuleIconSrc(module, src?.replace(ONE_COLOUR, '$&?filtericon=1')),
  });
}

function setGrade(row: CoreGradesDisplayRow, { class: classes = '', content }: FilledCell): void {
  row.gradeClass = classes.includes('gradepass') ? 'text-success' : classes.includes('gradefail') ? 'text-danger' : '';
  // the HTML has line breaks around the value
  row.grade &&= content.trim();

  const isPass = content.includes('fa-check');
  if (!isPass && !content.includes('fa-times') && !content.includes('fa-xmark')) return;
  row.gradeIcon = isPass ? 'fas-check' : 'fas-xmark';
  row.gradeIconAlt = Translate.instant(isPass ? 'core.grades.pass' : 'core.grades.fail');
  row.grade = CoreTextUtils.cleanTags(content, { trim: true });
}

type FilledCell = CoreGradesReportCell & { content: string };

function hasContent(cell: CoreGradesReportCell): cell is FilledCell {
  return cell.content !== undefined && cell.content !== null;
}

/** The texts of all columns except the name. */
function formatTexts(tableRow: CoreGradesReportRow): CoreGradesRowTexts {
  const cells = Object.entries(tableRow) as [CoreGradesReportColumn, CoreGradesReportCell][];
  const texts: CoreGradesRowTexts = {};
  for (const [name, cell] of cells) {
    if (name === 'itemname' || name === 'leader' || !hasContent(cell)) continue;
    texts[name satisfies TextColumn] =
      cell.content === '&nbsp;' ? '' : CoreTextUtils.replaceNewLines(cell.content, '<br>').trim();
  }
  return texts;
}

function formatItemName(html: string): string {
  return CoreTextUtils.cleanTags(html.replace(/<\/span>/gi, '\n'), { trim: true });
}

/** Newer sites put the type of the item before its name. It is removed, as the icon shows it. */
function removeFirstSpan(html: string, useLegacyLayout: boolean): string {
  return useLegacyLayout || CoreAppProvider.isAutomated() ? html : html.replace(/<span\s[^>]*>.+?<\/span>/i, '');
}

function readVisibility(classes = ''): string {
  return ['hidden', 'dimmed_text']
    .filter((name) => classes.includes(name))
    .map((name) => ` ${name}`)
    .join('');
}

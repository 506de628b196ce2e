/** A grade item, with the fields of "gradereport_user_get_grade_items" that the app reads. */
export interface CoreGradesItemRecord {
  /** Other fields, such as "percentageformatted". */
  [name: string]: unknown;
  id: number;
  itemname?: string | null;
  /** Id of the course module, if the item belongs to an activity. */
  cmid?: number | null;
  outcomeid?: number | null;
  scaleid?: number | null;
  gradeformatted?: string;
}

/** A grade item that also has the formatted values with shorter names, such as `grade` for `gradeformatted`. */
export interface CoreGradesFormattedItem extends CoreGradesItemRecord {
  grade?: string;
}

export interface CoreGradesReportCell {
  /** Separated by blanks. */
  class?: string;
  /** HTML. */
  content?: string | null;
  /** Only set for names of items: "row", the id of the grade item and more, separated by underscores. */
  id?: string;
  colspan?: number;
  rowspan?: number;
}

export type CoreGradesReportColumn =
  | 'itemname'
  | 'leader'
  | 'weight'
  | 'grade'
  | 'range'
  | 'percentage'
  | 'lettergrade'
  | 'rank'
  | 'average'
  | 'feedback'
  | 'contributiontocoursetotal';

export type CoreGradesReportRow = Partial<Record<CoreGradesReportColumn, CoreGradesReportCell>>;

/** The grades of a user in a course, as the table that the site shows. */
export interface CoreGradesReportTable {
  courseid?: number;
  userid?: number;
  userfullname?: string;
  /** The number of levels of categories. */
  maxdepth: number;
  tabledata?: CoreGradesReportRow[];
}

export interface CoreGradesCourseGradeRecord {
  courseid: number;
  /** As the site writes it; "-" for none. */
  grade: string;
  rawgrade?: string;
  rank?: number;
}

/** A user's grade for a whole course. */
export interface CoreGradesCourseGrade extends CoreGradesCourseGradeRecord {
  courseFullName: string;
}

export type CoreGradesItemType =
  'leader' | 'agg_mean' | 'agg_sum' | 'outcome' | 'category' | 'manual' | 'calc' | 'mod' | 'unknown';

/** The texts of a row by column. All except the name may contain HTML. */
export type CoreGradesRowTexts = Partial<Record<Exclude<CoreGradesReportColumn, 'itemname' | 'leader'>, string>>;

/** The properties that show the kind of a grade item. */
export interface CoreGradesRowIcon {
  itemtype?: CoreGradesItemType;
  icon?: string;
  iconAlt?: string;
  /** Address of the icon. */
  image?: string;
  /** Type of the activity. */
  itemmodule?: string;
  rowspan?: number;
}

/** A row of the table in the app. */
export interface CoreGradesDisplayRow extends CoreGradesRowIcon, CoreGradesRowTexts {
  /** Id of the grade item. */
  id?: number;
  colspan?: number;
  rowclass?: string;
  gradeitem?: string;
  gradeClass?: '' | 'text-success' | 'text-danger';
  gradeIcon?: string;
  gradeIconAlt?: string;
  expandable?: boolean;
  expanded?: boolean;
  /** Id of the element with the details. */
  detailsid?: string;
  ariaLabel?: string;
}

export interface CoreGradesDisplayColumn {
  name: 'gradeitem' | keyof CoreGradesRowTexts;
  colspan: number;
  /** Whether the column isn't shown on small screens. */
  hiddenPhone: boolean;
}

export interface CoreGradesDisplayTable {
  columns: CoreGradesDisplayColumn[];
  rows: CoreGradesDisplayRow[];
}

/** A single grade item, shown without the table. */
export interface CoreGradesSummaryRow extends CoreGradesRowIcon, CoreGradesRowTexts {
  rowclass: string;
  /** Address of the activity. */
  link?: string | false;
  itemname?: string;
}

/** One of the grades that a teacher can give. */
export interface CoreGradesMenuItem {
  label: string;
  value: string | number;
}

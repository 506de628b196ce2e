/** A report in the list. */
export interface CoreReportBuilderReport {
  id: number;
  /** HTML. */
  name: string;
  /** What the report is about. */
  sourcename: string;
  /** In seconds. */
  timemodified: number;
}

/** How the rows are shown as cards. */
export interface CoreReportBuilderReportSettings {
  /** Whether the first value has its title above it. */
  cardviewShowFirstTitle: boolean;
  /** How many values a card shows until it is opened. */
  cardviewVisibleColumns: number;
}

export interface CoreReportBuilderReportDetail extends CoreReportBuilderReport {
  /** Name of a class, whose last part tells the context of the values. */
  source: string;
  contextid: number;
  /** In seconds. */
  timecreated: number;
  modifiedby: { fullname: string };
  settingsdata: CoreReportBuilderReportSettings;
}

/** HTML, or a value such as a number. */
export type CoreReportBuilderCell = unknown;

export interface CoreReportBuilderRow {
  columns: CoreReportBuilderCell[];
  /** Whether its card shows all values. */
  isExpanded: boolean;
}

export interface CoreReportBuilderRetrievedReport {
  details: CoreReportBuilderReportDetail;
  data: { headers: string[]; rows: CoreReportBuilderRow[] };
}

/** The answer of "core_reportbuilder_retrieve_report". */
export interface CoreReportBuilderRetrieveReportWSResponse {
  /** The settings are JSON, or nothing. */
  details: Omit<CoreReportBuilderReportDetail, 'settingsdata'> & { settingsdata?: string };
  data: { headers: string[]; rows: { columns: CoreReportBuilderCell[]; isExpanded?: boolean }[]; totalrowcount?: number };
}

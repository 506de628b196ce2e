/** A report in the list. */
export interface CoreReportBuilderReport {
  id: number;
  /** HTML. */
  name: string;
  /** The kind of data in the report, as text. */
  sourcename: string;
  /** In seconds. */
  timemodified: number;
}

/** How the rows are shown as cards. */
export interface CoreReportBuilderReportSettings {
  /** Whether the first value has its title above it. */
  cardviewShowFirstTitle: boolean;
  /** The number of values on a card that is closed. */
  cardviewVisibleColumns: number;
}

export interface CoreReportBuilderReportDetail extends CoreReportBuilderReport {
  /** Name of a class on the site. Its last part tells the context of the values. */
  source: string;
  contextid: number;
  /** In seconds. */
  timecreated: number;
  modifiedby: { fullname: string };
  settingsdata: CoreReportBuilderReportSettings;
}

/** HTML, or another value such as a number. */
export type CoreReportBuilderCell = unknown;

export interface CoreReportBuilderRow {
  columns: CoreReportBuilderCell[];
  /** Whether the card of the row is open, with all values. */
  isExpanded: boolean;
}

export interface CoreReportBuilderRetrievedReport {
  details: CoreReportBuilderReportDetail;
  data: { headers: string[]; rows: CoreReportBuilderRow[] };
}

/** The answer of "core_reportbuilder_retrieve_report". */
export interface CoreReportBuilderRetrieveReportWSResponse {
  /** The settings are JSON. They may be missing. */
  details: Omit<CoreReportBuilderReportDetail, 'settingsdata'> & { settingsdata?: string };
  data: {
    headers: string[];
    rows: { columns: CoreReportBuilderCell[]; isExpanded?: boolean }[];
    totalrowcount?: number;
  };
}

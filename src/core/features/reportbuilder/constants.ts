export const CORE_REPORTBUILDER_PAGE_NAME = 'reportbuilder';

/** The number of reports, and of rows of a report, that are requested at once. */
export const REPORT_LIST_PAGE_SIZE = 20;
export const REPORT_ROWS_PAGE_SIZE = 20;

export const CORE_REPORTBUILDER_PAGE_NAME = 'reportbuilder';

/** How many reports, and how many rows of a report, are asked for at once. */
export const REPORT_LIST_PAGE_SIZE = 20;
export const REPORT_ROWS_PAGE_SIZE = 20;

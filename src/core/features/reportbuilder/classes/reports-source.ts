/*
 * Loads the reports page by page for a list whose items open by their id. Each time the items are
 * set, they are sorted before the base class gets them.
 */
import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import { REPORT_LIST_PAGE_SIZE } from '../constants';
import { CoreReportBuilder } from '../services/reportbuilder';
import type { CoreReportBuilderReport } from '../types';

/** The reports of the site. Those that were changed last come first. */
export class CoreReportBuilderReportsSource extends CoreRoutedItemsManagerSource<CoreReportBuilderReport> {
  override getItemPath({ id }: CoreReportBuilderReport): string {
    return String(id);
  }

  protected override async loadPageItems(page: number): Promise<CoreItemsPage<CoreReportBuilderReport>> {
    const items = await CoreReportBuilder.getReports(page, REPORT_LIST_PAGE_SIZE);
    // A short page doesn't end the list, only an empty one does, at the cost of one more request.
    return { items, hasMoreItems: items.length > 0 };
  }

  protected override setItems(items: CoreReportBuilderReport[], hasMoreItems?: boolean): void {
    // Sorts a copy, so the array of the caller keeps its order.
    super.setItems(
      [...items].sort((a, b) => b.timemodified - a.timemodified),
      hasMoreItems,
    );
  }

  protected override getPageLength(): number {
    return REPORT_LIST_PAGE_SIZE;
  }
}

import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import type {
  CoreReportBuilderReport,
  CoreReportBuilderReportSettings,
  CoreReportBuilderRetrievedReport,
  CoreReportBuilderRetrieveReportWSResponse,
} from '../types';

export type * from '../types';

const CACHE_PREFIX = 'qzaReportBuilder:';

/** Reads the reports that people have created on the site. */
@Injectable({ providedIn: 'root' })
export class CoreReportBuilderService {
  async isEnabled(): Promise<boolean> {
    const site = CoreSites.getRequiredCurrentSite();
    return (
      site.isVersionGreaterEqualThan('4.1') &&
      site.canUseAdvancedFeature('enablecustomreports') &&
      !site.isFeatureDisabled('CoreReportBuilderDelegate')
    );
  }

  /** @param page The first one is 0. */
  async getReports(page: number, perpage: number): Promise<CoreReportBuilderReport[]> {
    const site = CoreSites.getRequiredCurrentSite();
    const preSets = { cacheKey: this.getReportBuilderCacheKey() };
    return (
      await site.read<{ reports: CoreReportBuilderReport[] }>(
        'core_reportbuilder_list_reports',
        { page, perpage },
        preSets,
      )
    ).reports;
  }

  /** A page of a report's rows, with all data about the report. */
  async loadReport(reportid: number, page: number, perpage: number): Promise<CoreReportBuilderRetrievedReport> {
    const report = await CoreSites.getRequiredCurrentSite().read<CoreReportBuilderRetrieveReportWSResponse | null>(
      'core_reportbuilder_retrieve_report',
      { reportid, page, perpage },
      { cacheKey: this.getReportBuilderReportCacheKey() },
    );
    if (!report) throw new CoreError('An error ocurred.');

    const { details, data } = report;
    return {
      ...report,
      details: { ...details, settingsdata: readSettings(details.settingsdata) },
      data: { ...data, rows: data.rows.map(({ columns, isExpanded = false }) => ({ columns, isExpanded })) },
    };
  }

  /** Logs on the site that the user has viewed a report. */
  async viewReport(reportid: string): Promise<void> {
    await CoreSites.getRequiredCurrentSite().write('core_reportbuilder_view_report', { reportid });
  }

  async invalidateReportsList(): Promise<void> {
    await CoreSites.getRequiredCurrentSite().invalidateWsCacheForKey(this.getReportBuilderCacheKey());
  }

  /** Makes the stored data of all reports old. */
  async invalidateReport(): Promise<void> {
    await CoreSites.getCurrentSite()?.invalidateWsCacheForKey(this.getReportBuilderReportCacheKey());
  }

  getReportBuilderCacheKey(): string {
    return `${CACHE_PREFIX}list`;
  }

  getReportBuilderReportCacheKey(): string {
    return `${CACHE_PREFIX}report`;
  }

  /** Whether a value is shown as HTML. */
  isString(value: unknown): value is string {
    return typeof value === 'string';
  }
}

export const CoreReportBuilder = makeSingletonProxy(CoreReportBuilderService);

function readSettings(json?: string): CoreReportBuilderReportSettings {
  const settings = JSON.parse(json || '{}') as {
    cardview_showfirsttitle?: unknown;
    cardview_visiblecolumns?: number | null;
  };
  return {
    cardviewShowFirstTitle: settings.cardview_showfirsttitle === 1,
    cardviewVisibleColumns: settings.cardview_visiblecolumns ?? 1,
  };
}

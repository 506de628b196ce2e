import type { Type } from '@angular/core';
import { AddonReportInsightsService } from './insights/services/insights';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_REPORT_SERVICES: Type<unknown>[] = [AddonReportInsightsService];

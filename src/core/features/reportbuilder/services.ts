import type { Type } from '@angular/core';
import { CoreReportBuilderService } from './services/reportbuilder';

/** What the scripts of site plugins can use of this feature. */
export const CORE_REPORTBUILDER_SERVICES: Type<unknown>[] = [CoreReportBuilderService];

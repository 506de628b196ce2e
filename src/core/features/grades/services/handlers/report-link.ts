/*
 * Supplies the address pattern and parameter name with which the shared base class opens a
 * course's grade report.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreGradesReportLinkHandlerBase } from '../../classes/report-link-handler';

/** Opens links to the grade report of a course. */
@Injectable({ providedIn: 'root' })
export class CoreGradesReportLinkHandlerService extends CoreGradesReportLinkHandlerBase {
  override name = 'CoreGradesReportLinkHandler';
  /**
   * The middle part is optional: "/grade/report/index.php" matches,
   * "/grade/report/overview/index.php" doesn't.
   */
  override pattern = /\/grade\/report(\/user)?\/index.php/;
  protected readonly userParam = 'userid';
}

export const CoreGradesReportLinkHandler = makeSingletonProxy(CoreGradesReportLinkHandlerService);

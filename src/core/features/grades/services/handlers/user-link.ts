import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreGradesReportLinkHandlerBase } from '../../classes/report-link-handler';

/** Opens links to the grades on a user's profile page in a course. */
@Injectable({ providedIn: 'root' })
export class CoreGradesUserLinkHandlerService extends CoreGradesReportLinkHandlerBase {
  override name = 'CoreGradesUserLinkHandler';
  override pattern = /\/course\/user\.php.*[?&]mode=grade/;
  protected readonly userParam = 'user';
}

export const CoreGradesUserLinkHandler = makeSingletonProxy(CoreGradesUserLinkHandlerService);

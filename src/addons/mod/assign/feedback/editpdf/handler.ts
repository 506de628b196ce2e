import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonModAssignFeedbackHandler } from '../../services/feedback-delegate';
import { AddonModAssignFeedbackFilesHandler } from '../files-handler';

/** The work as a PDF, with what the teacher has drawn on it. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignFeedbackEditPdfHandlerService
  extends AddonModAssignFeedbackFilesHandler
  implements AddonModAssignFeedbackHandler
{
  name = 'AddonModAssignFeedbackEditPdfHandler';
  type = 'editpdf';

  /** The app can't edit this feedback, so there is never a change that the site doesn't have. */
  isOnSite(): boolean {
    return true;
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../feedback.module')).AddonModAssignFeedbackEditPdfComponent;
  }
}

export const AddonModAssignFeedbackEditPdfHandler = makeSingletonProxy(AddonModAssignFeedbackEditPdfHandlerService);

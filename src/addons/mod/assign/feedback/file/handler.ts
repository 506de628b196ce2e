import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonModAssignFeedbackHandler } from '../../services/feedback-delegate';
import { AddonModAssignFeedbackFilesHandler } from '../files-handler';

/** Files that the teacher gives back. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignFeedbackFileHandlerService
  extends AddonModAssignFeedbackFilesHandler
  implements AddonModAssignFeedbackHandler
{
  name = 'AddonModAssignFeedbackFileHandler';
  type = 'file';

  /** The app can't edit this feedback, so there is never a change that the site doesn't have. */
  isOnSite(): boolean {
    return true;
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../feedback.module')).AddonModAssignFeedbackFileComponent;
  }
}

export const AddonModAssignFeedbackFileHandler = makeSingletonProxy(AddonModAssignFeedbackFileHandlerService);

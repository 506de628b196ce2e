/*
 * Gives the fixed answers that the submission delegate falls back on, both for plugin types
 * without a handler and for methods that a handler leaves out.
 */
import { Injectable } from '@angular/core';
import type { CoreWSFile } from '@/core/services/file-helper';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonModAssignPlugin } from '../../types';
import type { AddonModAssignSubmissionHandler } from '../submission-delegate';
import { getPluginName } from './plugin-name';

/** Handles submission plugins that the app doesn't know: they are shown, and can't be edited. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignDefaultSubmissionHandlerService implements AddonModAssignSubmissionHandler {
  name = 'AddonModAssignBaseSubmissionHandler';
  type = 'base';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  canEditOffline(): boolean {
    // A handler that leaves this method out therefore counts as one that needs a connection to
    // edit.
    return false;
  }

  isEmpty(): boolean {
    return true;
  }

  getPluginFiles(): CoreWSFile[] {
    return [];
  }

  getPluginName(plugin: AddonModAssignPlugin): string {
    // Calls the imported function, not this method. The kind only serves to build the key of the
    // translation.
    return getPluginName('submission', plugin);
  }

  getSizeForCopy(): number {
    return 0;
  }

  getSizeForEdit(): number {
    return 0;
  }

  hasDataChanged(): boolean {
    return false;
  }

  isEnabledForEdit(): boolean {
    // A handler has to define this method itself to let its plugin be edited, as this answer
    // stands in for a missing one.
    return false;
  }
}

export const AddonModAssignDefaultSubmissionHandler = makeSingletonProxy(AddonModAssignDefaultSubmissionHandlerService);

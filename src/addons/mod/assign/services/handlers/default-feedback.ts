/*
 * Answers for feedback plugins with fixed values, no files and no changed data, so that only the
 * name depends on the plugin that is passed in.
 */
import { Injectable } from '@angular/core';
import type { CoreWSFile } from '@/core/services/file-helper';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonModAssignPlugin } from '../../types';
import type { AddonModAssignFeedbackHandler } from '../feedback-delegate';
import { getPluginName } from './plugin-name';

/** Handles feedback plugins that the app doesn't know: they are only shown. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignDefaultFeedbackHandlerService implements AddonModAssignFeedbackHandler {
  name = 'AddonModAssignBaseFeedbackHandler';
  type = 'base';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getPluginFiles(): CoreWSFile[] {
    // An empty list adds nothing when the files of several plugins are joined.
    return [];
  }

  getPluginName(plugin: AddonModAssignPlugin): string {
    // The bare name is the imported function, not this method, so there is no recursion. A plugin
    // of type `comments` gives the key `addon.mod_assign_feedback_comments.pluginname`.
    return getPluginName('feedback', plugin);
  }

  hasDataChanged(): boolean {
    return false;
  }
}

export const AddonModAssignDefaultFeedbackHandler = makeSingletonProxy(AddonModAssignDefaultFeedbackHandlerService);

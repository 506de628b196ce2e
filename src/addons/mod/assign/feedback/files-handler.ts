/*
 * Answers for kinds of feedback that consist of files: they are enabled everywhere, and their
 * files come straight from the plugin's data, so the assignment and the submission are ignored.
 */
import type { CoreWSFile } from '@/core/services/file-helper';
import { getSubmissionPluginAttachments } from '../services/assign/states';
import type { AddonModAssignAssign, AddonModAssignPlugin, AddonModAssignSubmission } from '../types';

/** Base for feedback that comes with files. */
export class AddonModAssignFeedbackFilesHandler {
  async isEnabled(): Promise<boolean> {
    return true;
  }

  getPluginFiles(
    _assign: AddonModAssignAssign,
    _submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
  ): CoreWSFile[] {
    return getSubmissionPluginAttachments(plugin);
  }
}

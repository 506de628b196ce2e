/*
 * Takes the files out of the feedback's `plugin` when the component starts and keeps them in
 * `files` for the template. As only `ngOnInit` fills the list, a later change of `plugin` doesn't
 * update it.
 */
import { Directive, type OnInit } from '@angular/core';
import type { CoreWSFile } from '@/core/services/file-helper';
import { AddonModAssignFeedbackPluginBaseComponent } from '../classes/feedback-plugin';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../constants';
import { getSubmissionPluginAttachments } from '../services/assign/states';

/** Base for feedback that consists of files. Its template is `files.html`. */
@Directive()
export class AddonModAssignFeedbackFilesComponent extends AddonModAssignFeedbackPluginBaseComponent implements OnInit {
  readonly component = ADDON_MOD_ASSIGN_COMPONENT;
  files: CoreWSFile[] = [];

  ngOnInit(): void {
    this.files = getSubmissionPluginAttachments(this.plugin);
  }
}

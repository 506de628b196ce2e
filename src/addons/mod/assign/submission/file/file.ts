import { Component, type OnInit } from '@angular/core';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreFileSession } from '@/core/services/file-session';
import { CoreUtils } from '@/core/services/utils';
import { AddonModAssignSubmissionPluginBaseComponent } from '../../classes/submission-plugin';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../../constants';
import { AddonModAssignOffline } from '../../services/assign-offline';
import { getSubmissionPluginAttachments } from '../../services/assign/states';
import { AddonModAssignSubmissionFileHandler } from './handler';

/** The files of a submission. */
@Component({ selector: 'addon-mod-assign-submission-file', templateUrl: './file.html', standalone: false })
export class AddonModAssignSubmissionFileComponent extends AddonModAssignSubmissionPluginBaseComponent implements OnInit {
  readonly component = ADDON_MOD_ASSIGN_COMPONENT;
  /** Absent until it is known what the device holds. */
  files?: CoreFileEntry[];
  acceptedTypes?: string;
  maxSize?: number;
  maxSubmissions?: number;

  async ngOnInit(): Promise<void> {
    const { assign, plugin, configs } = this, toNumber = (value?: string): number | undefined => value ? parseInt(value, 10) : undefined;
    this.acceptedTypes = configs['filetypeslist'];
    this.maxSize = toNumber(configs['maxsubmissionsizebytes']);
    this.maxSubmissions = toNumber(configs['maxfilesubmissions']);

    let files: CoreFileEntry[] = [];
    try {
      // what waits on the device is always the user's own, also when the submission is that of a group
      const offline = await CoreUtils.ignoreErrors(AddonModAssignOffline.getSubmission(assign.id));
      files = offline?.plugindata['files_filemanager']
        ? await AddonModAssignSubmissionFileHandler.getSubmissionFilesToSync(assign, { userid: offline.userid }, offline)
        : getSubmissionPluginAttachments(plugin);
    } finally {
      this.files = files;
      CoreFileSession.setFiles(this.component, assign.id, files);
    }
  }
}

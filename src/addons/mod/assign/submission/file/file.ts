import { Component, type OnInit } from '@angular/core';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { AddonModAssignSubmissionPluginBaseComponent } from '../../classes/submission-plugin';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../../constants';
import { getSubmissionPluginAttachments } from '../../services/assign/states';
import { AddonModAssignSubmissionFileHandler } from './handler';

/** The files of a submission. */
@Component({ selector: 'addon-mod-assign-submission-file', templateUrl: './file.html', standalone: false })
export class AddonModAssignSubmissionFileComponent
  extends AddonModAssignSubmissionPluginBaseComponent
  implements OnInit
{
  readonly component = ADDON_MOD_ASSIGN_COMPONENT;
  /** Absent until it is known which files are stored on the device. */
  files?: CoreFileEntry[];
  acceptedTypes?: string;
  maxSize?: number;
  maxSubmissions?: number;

  override get isReady(): boolean {
    return !!this.files;
  }

  async ngOnInit(): Promise<void> {
    const { assign, plugin, configs } = this;
    const toNumber = (value?: string): number | undefined => (value ? parseInt(value, 10) : undefined);
    this.acceptedTypes = configs['filetypeslist'];
    this.maxSize = toNumber(configs['maxsubmissionsizebytes']);
    this.maxSubmissions = toNumber(configs['maxfilesubmissions']);

    let files: CoreFileEntry[] = [];
    try {
      const offline = await this.getOffline();
      files = offline?.plugindata['files_filemanager']
        ? await AddonModAssignSubmissionFileHandler.getSubmissionFilesToSync(
            assign,
            { userid: offline.userid },
            offline,
          )
        : getSubmissionPluginAttachments(plugin);
    } finally {
      this.files = files;
      // Only an edit may set the files of the form: the page below also shows the submission, and may load it again
      // at any moment.
      if (this.edit) AddonModAssignSubmissionFileHandler.setEditedFiles(assign, files);
    }
  }
}

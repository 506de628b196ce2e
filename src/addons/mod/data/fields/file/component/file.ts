/*
 * Shows the file of a field and, in a form, shares it with the handler. A search only needs a
 * plain control. Otherwise `init` takes the file from the entry, and in edit mode it registers the
 * list with `setFormFiles`, from where the handler reads it.
 */
import { Component, NgModule } from '@angular/core';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { AddonModDataFieldPluginBaseComponent } from '../../../classes/base-field-plugin-component';
import { controlName } from '../../../classes/control-name';
import { AddonModDataInputFrameModule } from '../../../components/input-frame/input-frame.module';
import { ADDON_MOD_DATA_COMPONENT } from '../../../constants';
import type { AddonModDataEntryContent } from '../../../types';
import { setFormFiles } from '../stored-files';

@Component({ selector: 'addon-mod-data-field-file', templateUrl: './file.html', standalone: false })
export class AddonModDataFieldFileComponent extends AddonModDataFieldPluginBaseComponent {
  readonly component = ADDON_MOD_DATA_COMPONENT;
  componentId?: number;
  files: CoreFileEntry[] = [];
  /** Maximum size in bytes. */
  maxSizeBytes?: number;

  protected override init(): void {
    const { field, database, value } = this;
    if (this.searchMode) return this.addControl(controlName(field));

    this.componentId = database?.coursemodule;
    this.updateValue(value);
    if (!this.editMode) return;
    this.maxSizeBytes = parseInt(field.param3 ?? '', 10) || 0;
    // This has to follow `updateValue`, which sets `files`. The array itself is registered, so
    // changes made in place reach the handler.
    setFormFiles(field, this.files);
  }

  protected override updateValue(value?: AddonModDataEntryContent): void {
    super.updateValue(value);
    this.files = this.getFiles(value);
  }

  /** In a form, answers the list that the user is changing. */
  protected getFiles(value?: AddonModDataEntryContent): CoreFileEntry[] {
    // At most one file is used. The slice is a new array, so editing it leaves the entry's own
    // list as it was.
    return value?.files?.slice(0, 1) ?? [];
  }
}

@NgModule({ imports: [AddonModDataInputFrameModule], declarations: [AddonModDataFieldFileComponent] })
export class AddonModDataFieldFileModule {}

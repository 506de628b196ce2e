/*
 * Shows the picture of an entry with its title and size, or lets the user edit the picture and its
 * alternative text. It builds on the file component and narrows the files of an entry down to one.
 * The address, title and size are worked out whenever the value is updated outside edit mode.
 */
import { Component, NgModule } from '@angular/core';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreFileHelper } from '@/core/services/file-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { controlName } from '../../../classes/control-name';
import { AddonModDataInputFrameModule } from '../../../components/input-frame/input-frame.module';
import type { AddonModDataEntryContent } from '../../../types';
import { AddonModDataFieldFileComponent } from '../../file/component/file';
import { findFile } from '../find-file';

@Component({
  selector: 'addon-mod-data-field-picture',
  templateUrl: './picture.html',
  styleUrl: './picture.scss',
  standalone: false,
})
export class AddonModDataFieldPictureComponent extends AddonModDataFieldFileComponent {
  imageUrl?: string;
  title = '';
  width = '';
  height = '';

  navigateEntry(): void {
    // Without the id of an entry there is nothing to open, so no event is sent.
    if (this.value?.recordid) this.gotoEntry.emit(this.value.recordid);
  }

  protected override init(): void {
    super.init();
    if (this.editMode) this.addControl(controlName(this.field, 'alttext'), this.value?.content1 || '');
  }

  protected override updateValue(value?: AddonModDataEntryContent): void {
    // Has to run before this.files is read below.
    super.updateValue(value);
    if (this.editMode) return;

    const [image] = this.files;
    const { param1 = '', param2 = '' } = this.field;
    this.title = value?.content1 || '';
    this.width = CoreDomUtils.formatPixelsSize(param1);
    this.height = CoreDomUtils.formatPixelsSize(param2);
    // Stays undefined without a picture. A local file gives its own address, while for a file of
    // the site the helper determines it.
    this.imageUrl = image && (CoreUtils.isFileEntry(image) ? image.toURL() : CoreFileHelper.getFileUrl(image));
  }

  protected override getFiles(value?: AddonModDataEntryContent): CoreFileEntry[] {
    const { files = [], content } = value ?? {};
    // Lists prefer the small copy: for "cat.jpg", "thumb_cat.jpg" is looked up first. If there is
    // none, or outside lists, the picture itself is taken.
    const image = (this.listMode && findFile(files, `thumb_${content}`)) || findFile(files, content);
    return image ? [image] : [];
  }
}

@NgModule({ imports: [AddonModDataInputFrameModule], declarations: [AddonModDataFieldPictureComponent] })
export class AddonModDataFieldPictureModule {}

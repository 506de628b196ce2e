/*
 * Shows or edits a longer text that may refer to files. Stored texts contain placeholders for the
 * addresses of files, so they are replaced both for display and for the editor; the handler puts
 * them back before sending. The format of the text decides how it is turned into HTML.
 */
import { Component, NgModule } from '@angular/core';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CoreTextFormat, CoreTextUtils } from '@/core/services/text-utils';
import type { CoreWSExternalFile } from '@/core/services/ws/types';
import { AddonModDataFieldPluginBaseComponent } from '../../../classes/base-field-plugin-component';
import { controlName } from '../../../classes/control-name';
import { AddonModDataInputFrameModule } from '../../../components/input-frame/input-frame.module';
import { ADDON_MOD_DATA_COMPONENT } from '../../../constants';
import type { AddonModDataEntryContent } from '../../../types';
import { formatOf, isPlain } from '../format';

@Component({ selector: 'addon-mod-data-field-textarea', templateUrl: './textarea.html', standalone: false })
export class AddonModDataFieldTextareaComponent extends AddonModDataFieldPluginBaseComponent {
  readonly component = ADDON_MOD_DATA_COMPONENT;
  /**
   * Makes the imported function available to the template, which can only reach members of the
   * class.
   */
  readonly isPlain = isPlain;
  componentId?: number;

  get controlName(): string {
    // Calls the imported function and not this getter, which would need "this".
    return controlName(this.field);
  }

  /** The text, with the addresses of its files instead of their placeholders. */
  format(value?: AddonModDataEntryContent): string {
    return CoreTextUtils.replacePluginfileUrls(value?.content ?? '', value?.files as CoreWSExternalFile[] | undefined);
  }

  /** What is shown of it. The other formats than plain text may have tags. */
  toHtml(value?: AddonModDataEntryContent): string {
    const text = this.format(value);
    if (!isPlain(value)) return text;
    // Two kinds of text get here. Plain text is escaped, so "<b>" appears literally, while others,
    // such as Markdown, keep their tags. Line breaks are converted for both.
    const isText = formatOf(value) === CoreTextFormat.FORMAT_PLAIN;
    return CoreTextUtils.formatHtmlLines(isText ? CoreTextUtils.escapeHTML(text) : text);
  }

  protected override init(): void {
    this.componentId = this.database?.coursemodule;
    // Only editing starts with the stored text. In other input modes, such as a search, the
    // control starts empty.
    if (this.inputMode) this.addControl(this.controlName, this.editMode ? this.format(this.value) : undefined);
  }
}

@NgModule({
  imports: [AddonModDataInputFrameModule, CoreEditorComponentsModule],
  declarations: [AddonModDataFieldTextareaComponent],
})
export class AddonModDataFieldTextareaModule {}

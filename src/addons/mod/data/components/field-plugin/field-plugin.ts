import {
  Component,
  EventEmitter,
  Input,
  type OnChanges,
  type OnInit,
  Output,
  type SimpleChanges,
  type Type,
} from '@angular/core';
import type { AddonModDataFieldPluginBaseComponent } from '../../classes/base-field-plugin-component';
import { AddonModDataRenderMode } from '../../constants';
import { AddonModDataFieldsDelegate } from '../../services/data-fields-delegate';
import type {
  AddonModDataDatabaseRecord,
  AddonModDataEntryContent,
  AddonModDataFieldRecord,
  AddonModDataForm,
  AddonModDataFormValues,
} from '../../types';

type PluginData = Partial<
  Pick<
    AddonModDataFieldPluginBaseComponent,
    'mode' | 'field' | 'value' | 'database' | 'error' | 'form' | 'searchFields' | 'gotoEntry' | 'onFieldInit'
  >
>;

/** A field of any type. */
@Component({
  selector: 'addon-mod-data-field-plugin',
  templateUrl: './field-plugin.html',
  host: { '[class.has-errors]': '!!error' },
  standalone: false,
})
export class AddonModDataFieldPluginComponent implements OnInit, OnChanges {
  @Input({ required: true }) mode!: AddonModDataRenderMode;
  @Input({ required: true }) field!: AddonModDataFieldRecord;
  /** The value of the field in the entry. */
  @Input() value?: AddonModDataEntryContent;
  @Input() database?: AddonModDataDatabaseRecord;
  /** The error message of the site for this field. */
  @Input() error?: string;
  /** The form, to which the field adds its controls. */
  @Input() form?: AddonModDataForm;
  /** The values of the last search, by control name. */
  @Input() searchFields?: AddonModDataFormValues;

  /** Emits the id of an entry that should be opened. */
  @Output() readonly gotoEntry = new EventEmitter<number>();
  /** Emits values that the field has set by itself, and not the user. */
  @Output() readonly onFieldInit = new EventEmitter<AddonModDataEntryContent>();

  fieldComponent?: Type<unknown>;
  pluginData?: PluginData;
  fieldLoaded = false;

  async ngOnInit(): Promise<void> {
    const { mode, field, value, database, error, form, searchFields, gotoEntry, onFieldInit } = this;
    try {
      const component = field && (await AddonModDataFieldsDelegate.getComponentForField(field));
      if (!component) return;
      // set again, as the inputs may have changed while the component was loading
      this.pluginData = {
        mode,
        field,
        value,
        database,
        error,
        form,
        searchFields,
        gotoEntry,
        onFieldInit,
        ...this.getChanging(),
      };
      this.fieldComponent = component;
    } finally {
      this.fieldLoaded = true;
    }
  }

  ngOnChanges({ value, error }: SimpleChanges): void {
    if (this.pluginData && (value || error)) Object.assign(this.pluginData, this.getChanging());
  }

  /** Only includes the value when it is shown. In a form, the user may have changed it already. */
  private getChanging(): PluginData {
    if (this.mode === AddonModDataRenderMode.EDIT) return { error: this.error };
    return this.mode === AddonModDataRenderMode.SEARCH ? {} : { value: this.value };
  }
}

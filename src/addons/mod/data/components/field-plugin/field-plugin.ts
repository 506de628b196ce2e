import { Component, EventEmitter, Input, type OnChanges, type OnInit, Output, type SimpleChanges, type Type } from '@angular/core';
import type { AddonModDataFieldPluginBaseComponent } from '../../classes/base-field-plugin-component';
import { AddonModDataRenderMode } from '../../constants';
import { AddonModDataFieldsDelegate } from '../../services/data-fields-delegate';
import type {
  AddonModDataDatabaseRecord, AddonModDataEntryContent, AddonModDataFieldRecord, AddonModDataForm, AddonModDataFormValues,
} from '../../types';

type PluginData = Partial<Pick<
  AddonModDataFieldPluginBaseComponent,
  'mode' | 'field' | 'value' | 'database' | 'error' | 'form' | 'searchFields' | 'gotoEntry' | 'onFieldInit'
>>;

/** A field of a database, whatever its type. */
@Component({
  selector: 'addon-mod-data-field-plugin', templateUrl: './field-plugin.html', host: { '[class.has-errors]': '!!error' }, standalone: false,
})
export class AddonModDataFieldPluginComponent implements OnInit, OnChanges {
  @Input({ required: true }) mode!: AddonModDataRenderMode;
  @Input({ required: true }) field!: AddonModDataFieldRecord;
  /** What the entry has in the field. */
  @Input() value?: AddonModDataEntryContent;
  @Input() database?: AddonModDataDatabaseRecord;
  /** Why the site did not accept the value. */
  @Input() error?: string;
  /** Gets the controls of the field. */
  @Input() form?: AddonModDataForm;
  /** What was searched for the last time, by the names of the controls. */
  @Input() searchFields?: AddonModDataFormValues;

  /** Asks for an entry to be opened. */
  @Output() readonly gotoEntry = new EventEmitter<number>();
  /** Tells of a value that the field has chosen by itself. */
  @Output() readonly onFieldInit = new EventEmitter<AddonModDataEntryContent>();

  fieldComponent?: Type<unknown>;
  pluginData?: PluginData;
  fieldLoaded = false;

  async ngOnInit(): Promise<void> {
    const { mode, field, value, database, error, form, searchFields, gotoEntry, onFieldInit } = this;
    try {
      const component = field && await AddonModDataFieldsDelegate.getComponentForField(field);
      if (!component) return;
      // what has changed meanwhile
      this.pluginData = { mode, field, value, database, error, form, searchFields, gotoEntry, onFieldInit, ...this.getChanging() };
      this.fieldComponent = component;
    } finally {
      this.fieldLoaded = true;
    }
  }

  ngOnChanges({ value, error }: SimpleChanges): void {
    if (this.pluginData && (value || error)) Object.assign(this.pluginData, this.getChanging());
  }

  /** What an input shows is the user's own from the beginning. */
  private getChanging(): PluginData {
    if (this.mode === AddonModDataRenderMode.EDIT) return { error: this.error };
    return this.mode === AddonModDataRenderMode.SEARCH ? {} : { value: this.value };
  }
}

import { Directive, EventEmitter, Input, type OnChanges, type OnInit, Output, type SimpleChanges } from '@angular/core';
import { FormControl, Validators } from '@angular/forms';
import { AddonModDataRenderMode } from '../constants';
import type {
  AddonModDataDatabaseRecord, AddonModDataEntryContent, AddonModDataFieldRecord, AddonModDataForm, AddonModDataFormValues,
} from '../types';
import { controlName } from './control-name';

/**
 * Base of the components that draw fields. A type replaces `init`, where it adds its controls to the form, and `updateValue` if it shows
 * something that follows from the value.
 */
@Directive()
export class AddonModDataFieldPluginBaseComponent implements OnInit, OnChanges {
  @Input({ required: true }) mode!: AddonModDataRenderMode;
  @Input({ required: true }) field!: AddonModDataFieldRecord;
  @Input() value?: AddonModDataEntryContent;
  @Input() database?: AddonModDataDatabaseRecord;
  /** Why the site did not accept the value. */
  @Input() error?: string;
  /** Gets the controls of the field. */
  @Input() form?: AddonModDataForm;
  /** What was searched for the last time, by the names of the controls. */
  @Input() searchFields?: AddonModDataFormValues;

  /** Asks for an entry to be opened. */
  @Output() gotoEntry = new EventEmitter<number>();
  /** Tells of a value that the field has chosen by itself. */
  @Output() onFieldInit = new EventEmitter<AddonModDataEntryContent>();

  get listMode(): boolean {
    return this.mode === AddonModDataRenderMode.LIST;
  }

  get showMode(): boolean {
    return this.mode === AddonModDataRenderMode.SHOW;
  }

  get editMode(): boolean {
    return this.mode === AddonModDataRenderMode.EDIT;
  }

  get searchMode(): boolean {
    return this.mode === AddonModDataRenderMode.SEARCH;
  }

  get displayMode(): boolean {
    return this.listMode || this.showMode;
  }

  get inputMode(): boolean {
    return this.searchMode || this.editMode;
  }

  /** The main control of the field. */
  get control(): FormControl | null {
    return this.getControl();
  }

  ngOnInit(): void {
    void this.init();
  }

  ngOnChanges({ value }: SimpleChanges): void {
    if (value && this.displayMode) this.updateValue(this.value);
  }

  protected init(): void | Promise<void> {
    // for types that have something to prepare
  }

  protected updateValue(value?: AddonModDataEntryContent): void {
    this.value = value;
  }

  protected getControl(suffix?: string): FormControl | null {
    return this.form?.get(controlName(this.field, suffix)) as FormControl | null ?? null;
  }

  /** @param value What the form begins with. A search begins with what was searched for the last time. */
  protected addControl(name: string, value?: unknown): void {
    if (!this.form) return;
    if (this.searchMode) this.form.addControl(name, new FormControl(this.searchFields?.[name] || undefined));
    if (this.editMode) this.form.addControl(name, new FormControl(value, this.field.required ? Validators.required : null));
  }
}

import { Directive, EventEmitter, Input, type OnChanges, type OnInit, Output, type SimpleChanges } from '@angular/core';
import { FormControl, Validators } from '@angular/forms';
import { AddonModDataRenderMode } from '../constants';
import type {
  AddonModDataDatabaseRecord,
  AddonModDataEntryContent,
  AddonModDataFieldRecord,
  AddonModDataForm,
  AddonModDataFormValues,
} from '../types';
import { controlName } from './control-name';

/**
 * Base class of the components that show fields. Subclasses override `init` to add their controls to the form, and
 * `updateValue` if they show something that is calculated from the value.
 */
@Directive()
export class AddonModDataFieldPluginBaseComponent implements OnInit, OnChanges {
  @Input({ required: true }) mode!: AddonModDataRenderMode;
  @Input({ required: true }) field!: AddonModDataFieldRecord;
  @Input() value?: AddonModDataEntryContent;
  @Input() database?: AddonModDataDatabaseRecord;
  /** The error message of the site for this field. */
  @Input() error?: string;
  /** The form, to which the field adds its controls. */
  @Input() form?: AddonModDataForm;
  /** The values of the last search, by control name. */
  @Input() searchFields?: AddonModDataFormValues;

  /** Emits the id of an entry that should be opened. */
  @Output() gotoEntry = new EventEmitter<number>();
  /** Emits values that the field has set by itself, and not the user. */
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
    // for subclasses that have to prepare something
  }

  protected updateValue(value?: AddonModDataEntryContent): void {
    this.value = value;
  }

  protected getControl(suffix?: string): FormControl | null {
    return (this.form?.get(controlName(this.field, suffix)) as FormControl | null) ?? null;
  }

  /** @param value Initial value. In a search, the value of the last search is used instead. */
  protected addControl(name: string, value?: unknown): void {
    if (!this.form) return;
    if (this.searchMode) this.form.addControl(name, new FormControl(this.searchFields?.[name] || undefined));
    if (this.editMode)
      this.form.addControl(name, new FormControl(value, this.field.required ? Validators.required : null));
  }
}

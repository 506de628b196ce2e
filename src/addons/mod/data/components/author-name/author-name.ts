/*
 * Adds a search control for one part of the author's name to a form that it receives from outside.
 * The same key, firstname or lastname, selects the label, names the control and finds the value of
 * the last search.
 */
import { Component, Input, type OnInit } from '@angular/core';
import { FormControl } from '@angular/forms';
import { Translate } from '@/core/singletons';
import type { AddonModDataForm, AddonModDataFormValues } from '../../types';

const LABELS = { firstname: 'addon.mod_data.authorfirstname', lastname: 'addon.mod_data.authorlastname' };

/** Search field for the first name or the last name of the author. */
@Component({
  selector: 'addon-mod-data-author-name',
  template:
    '<ion-input class="core-field" type="text" [attr.aria-label]="label" [placeholder]="label" [formControl]="control"></ion-input>',
  standalone: false,
})
export class AddonModDataAuthorNameComponent implements OnInit {
  @Input({ required: true }) part!: keyof typeof LABELS;
  @Input({ required: true }) form!: AddonModDataForm;
  @Input() searchFields?: AddonModDataFormValues;

  control!: FormControl;
  label = '';

  ngOnInit(): void {
    const { part, form, searchFields } = this;
    this.label = Translate.instant(LABELS[part]);
    form.addControl(part, new FormControl(searchFields?.[part] ?? ''));
    // Read back from the form, because addControl keeps a control that already exists under this
    // name. A second field for the same part then shares its value.
    this.control = form.get(part) as FormControl;
  }
}

import { Component, Input, type OnInit, type Type } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { isOn } from '@/core/directives/flags';
import { CoreUserProfileFieldDelegate } from '../../services/user-profile-field-delegate';
import type { CoreUserProfileField } from '../../types';

/** Shows or edits a field that the site added to the profiles of its users. */
@Component({
  selector: 'core-user-profile-field',
  template: '<core-dynamic-component [component]="componentClass" [data]="data"></core-dynamic-component>',
  standalone: false,
})
export class CoreUserProfileFieldComponent implements OnInit {
  @Input() field?: CoreUserProfileField;
  /** Whether somebody fills it in who has no account yet. */
  @Input({ transform: isOn }) signup = false;
  @Input({ transform: isOn }) edit = false;
  @Input({ transform: isOn }) disabled = false;
  /** Gets a control for the field. */
  @Input() form?: FormGroup;
  /** How somebody signs up, such as "email". */
  @Input() registerAuth?: string;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;

  componentClass?: Type<unknown>;
  data: object = {};

  async ngOnInit(): Promise<void> {
    if (!this.field) return;
    const { field, signup, edit, disabled, form, registerAuth, contextLevel, contextInstanceId, courseId } = this;
    this.data = { field, signup, edit, disabled, form, registerAuth, contextLevel, contextInstanceId, courseId };
    this.componentClass = await CoreUserProfileFieldDelegate.getComponent(field, signup);
  }
}

import { Component, Input, type OnInit, type Type } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { isOn } from '@/core/directives/flags';
import { CoreUserProfileFieldDelegate } from '../../services/user-profile-field-delegate';
import type { CoreUserProfileField } from '../../types';

/** Shows a custom profile field, or lets the user edit it. */
@Component({
  selector: 'core-user-profile-field',
  template: '<core-dynamic-component [component]="componentClass" [data]="data"></core-dynamic-component>',
  standalone: false,
})
export class CoreUserProfileFieldComponent implements OnInit {
  @Input() field?: CoreUserProfileField;
  /** Whether the field is part of the form for a new account. */
  @Input({ transform: isOn }) signup = false;
  @Input({ transform: isOn }) edit = false;
  @Input({ transform: isOn }) disabled = false;
  /** The form to which the control of the field is added. */
  @Input() form?: FormGroup;
  /** The method with which the account is created, such as "email". */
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

/*
 * Hands its inputs to the template through `jsData` and then passes the name of the field's
 * handler to the inherited `getHandlerData`. Both happen once, at init, and only when there is a
 * field.
 */
import { Component, Input, type OnInit } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { CoreUserProfileFieldDelegate } from '@/core/features/user/services/user-profile-field-delegate';
import type { CoreUserProfileField } from '@/core/features/user/types';
import { COMPILE_INIT_TEMPLATE, CoreSitePluginsCompileInitComponent } from '../../classes/compile-init-component';

/** A profile field whose type a plugin brings. */
@Component({ selector: 'core-site-plugins-user-profile-field', template: COMPILE_INIT_TEMPLATE, standalone: false })
export class CoreSitePluginsUserProfileFieldComponent extends CoreSitePluginsCompileInitComponent implements OnInit {
  @Input() field?: CoreUserProfileField;
  /** Whether somebody fills it in who has no account yet. */
  @Input() signup = false;
  @Input() edit = false;
  @Input() disabled = false;
  /** The template adds the field's control to it. */
  @Input() form?: FormGroup;
  @Input() registerAuth?: string;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;

  ngOnInit(): void {
    const { field, signup, edit, disabled, form, registerAuth, contextLevel, contextInstanceId, courseId } = this;
    if (!field) return;
    // This copies the inputs as they are at init; a later change of `edit` or `disabled` does not
    // get into `jsData` from here. Objects go in by reference, so a control that the template adds
    // to `form` is in the form of whoever bound it.
    Object.assign(this.jsData, {
      field,
      signup,
      edit,
      disabled,
      form,
      registerAuth,
      contextLevel,
      contextInstanceId,
      courseId,
    });
    // Takes two steps: the delegate first reads the type out of the field, then gives the handler
    // name for that type.
    this.getHandlerData(CoreUserProfileFieldDelegate.getHandlerName(CoreUserProfileFieldDelegate.getType(field)));
  }
}

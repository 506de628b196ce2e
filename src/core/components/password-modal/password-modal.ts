import { Component, ElementRef, Input, NgModule, ViewChild } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreSharedModule } from '@/core/shared.module';
import { ModalController } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';

/** The result of entering a password. */
export interface CorePasswordModalResponse {
  password: string;
  /** Whether the password is correct. Undefined when it was not checked. */
  validated?: boolean;
  /** A text that is shown, or the error with which the check has failed. */
  error?: unknown;
}

export interface CorePasswordModalParams {
  title?: string;
  placeholder?: string;
  submit?: string;
  /** Checks the password before the dialog closes. */
  validator?: (password?: string) => Promise<CorePasswordModalResponse>;
}

/** Asks for a password. */
@Component({
  selector: 'core-password-modal',
  templateUrl: './password-modal.html',
  styleUrl: './password-modal.scss',
  standalone: false,
})
export class CorePasswordModalComponent implements CorePasswordModalParams {
  @Input() title = 'core.login.password';
  @Input() placeholder = 'core.login.password';
  @Input() submit = 'core.submit';
  @Input() validator?: CorePasswordModalParams['validator'];

  @ViewChild('form') private form?: ElementRef<HTMLFormElement>;

  password = '';
  error?: string;

  async submitPassword(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    CoreForms.triggerFormSubmittedEvent(this.form?.nativeElement, false, CoreSites.getCurrentSiteId());

    const response = await this.validate();
    if (response.validated !== false) {
      await ModalController.dismiss(response);
    } else if (typeof response.error === 'string') {
      this.error = response.error;
    } else if (response.error) {
      await ModalController.dismiss(response.error);
    }
  }

  async closeModal(): Promise<void> {
    CoreForms.triggerFormCancelledEvent(this.form?.nativeElement, CoreSites.getCurrentSiteId());
    await ModalController.dismiss();
  }

  private async validate(): Promise<CorePasswordModalResponse> {
    const { password } = this;
    if (!this.validator) return { password };

    const loading = await CoreDomUtils.showModalLoading('core.loading', true);
    try {
      return await this.validator(password);
    } catch (error) {
      return { password, validated: false, error };
    } finally {
      await loading.dismiss();
    }
  }
}

@NgModule({ imports: [CoreSharedModule], declarations: [CorePasswordModalComponent] })
export class CorePasswordModalModule {}

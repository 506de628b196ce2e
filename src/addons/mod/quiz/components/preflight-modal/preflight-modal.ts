/*
 * Collects the fields of several access rules in one form and hands their values to whoever opened
 * the modal. On init each rule is asked whether it needs a check, and the component of one that
 * does is stored together with the shared form. Submitting a valid form closes the modal with its
 * values, cancelling closes it with nothing, and both first tell CoreForms about the outcome.
 */
import { Component, ElementRef, inject, Input, type OnInit, type Type, ViewChild } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { ModalController } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreForms } from '@/core/singletons/forms';
import { AddonModQuizAccessRuleDelegate } from '../../services/access-rules-delegate';
import type { AddonModQuizAttemptWSData, AddonModQuizQuizWSData } from '../../types';

/** Asks for everything that the access rules of a quiz want to know. */
@Component({
  selector: 'page-addon-mod-quiz-preflight-modal',
  templateUrl: './preflight-modal.html',
  styleUrl: './preflight-modal.scss',
  standalone: false,
})
export class AddonModQuizPreflightModalComponent implements OnInit {
  /** Key of the title, which also stands on the button. */
  @Input() title = 'addon.mod_quiz.startattempt';
  @Input() quiz?: AddonModQuizQuizWSData;
  /** The attempt to go on with; absent for a new one. */
  @Input() attempt?: AddonModQuizAttemptWSData;
  @Input() prefetch = false;
  @Input() siteId?: string;
  @Input() rules: string[] = [];

  @ViewChild('form') private form?: ElementRef<HTMLFormElement>;

  /** The rules put their fields into it. */
  readonly preflightForm = new FormGroup({});
  accessRulesData: { component: Type<unknown>; data: object }[] = [];
  loaded = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async ngOnInit(): Promise<void> {
    this.title ||= 'addon.mod_quiz.startattempt';
    // Settled before the rules are asked, as addRule passes it on to them.
    this.siteId ||= CoreSites.getCurrentSiteId();
    try {
      await Promise.all((this.rules ?? []).map((rule) => this.addRule(rule)));
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading rules');
    } finally {
      // Set after a failure too; rules that were added by then stay in the list.
      this.loaded = true;
    }
  }

  async sendData(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    // A form to which no rule has added a control is valid, so it closes with an empty object,
    // whereas closeModal gives undefined.
    if (!this.preflightForm.valid) {
      if (!(await CoreDom.scrollToInputError(this.element)))
        void CoreDomUtils.showErrorModal('core.errorinvalidform', true);
      return;
    }
    CoreForms.triggerFormSubmittedEvent(this.form?.nativeElement, false, this.siteId);
    await ModalController.dismiss(this.preflightForm.value);
  }

  async closeModal(): Promise<void> {
    CoreForms.triggerFormCancelledEvent(this.form?.nativeElement, this.siteId);
    await ModalController.dismiss();
  }

  /**
   * Rules are checked side by side, so entries come in the order in which their checks end, which
   * may differ from that of the input. Without a quiz nothing is added.
   */
  private async addRule(rule: string): Promise<void> {
    const { quiz, attempt, prefetch, siteId, preflightForm: form } = this;
    if (
      !quiz ||
      !(await AddonModQuizAccessRuleDelegate.isPreflightCheckRequiredForRule(rule, quiz, attempt, prefetch, siteId))
    )
      return;
    const component = await AddonModQuizAccessRuleDelegate.getPreflightComponent(rule);
    if (component) this.accessRulesData.push({ component, data: { rule, quiz, attempt, prefetch, siteId, form } });
  }
}

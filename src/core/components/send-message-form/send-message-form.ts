import { Component, ElementRef, EventEmitter, Input, type OnDestroy, type OnInit, Output, ViewChild } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { isOn } from '@/core/directives/flags';
import { CoreConfig } from '@/core/services/config';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';

/** The box at the foot of a conversation. */
@Component({ selector: 'core-send-message-form', templateUrl: './send-message-form.html', styleUrl: './send-message-form.scss', standalone: false })
export class CoreSendMessageFormComponent implements OnInit, OnDestroy {
  @Input() message = '';
  @Input() placeholder = '';
  /** Whether to start with the keyboard open. */
  @Input({ transform: isOn }) showKeyboard = false;
  @Input({ transform: isOn }) sendDisabled = false;

  /** The message, trimmed and with its new lines as HTML. */
  @Output() readonly onSubmit = new EventEmitter<string>();
  @Output() readonly onResize = new EventEmitter<void>();

  @ViewChild('form') private form?: ElementRef<HTMLFormElement>;

  private sendOnEnter = false;
  private sendsOnKeyUp = false;
  private settingObserver?: CoreEventObserver;

  ngOnInit(): void {
    void this.loadSetting();
    this.settingObserver = CoreEvents.on(CoreEvents.SEND_ON_ENTER_CHANGED, ({ sendOnEnter }) => {
      this.sendOnEnter = sendOnEnter;
    }, CoreSites.getCurrentSiteId());
  }

  ngOnDestroy(): void {
    this.settingObserver?.off();
  }

  submitForm(event: Event): void {
    event.preventDefault();
    event.stopPropagation();

    const text = this.message.trim();
    if (!text || this.sendDisabled) return;

    this.message = '';
    this.form?.nativeElement.querySelector('textarea')?.focus(); // the button, which is switched off now, would lose it
    CoreForms.triggerFormSubmittedEvent(this.form?.nativeElement, false, CoreSites.getCurrentSiteId());
    this.onSubmit.emit(CoreTextUtils.replaceNewLines(CoreTextUtils.escapeHTML(text), '<br>'));
  }

  /** Takes back what could not be sent, as `onSubmit` has given it. The user may have begun another message meanwhile. */
  putBack(text: string): void {
    this.message = [CoreTextUtils.decodeHTML(text.replaceAll('<br>', '\n')), this.message].filter((part) => part).join('\n');
  }

  textareaResized(): void {
    this.onResize.emit();
  }

  /** Keeps the key from adding a new line when it is about to send. */
  enterKeyDown(event: Event, withControl = false): void {
    this.sendsOnKeyUp = this.sends(withControl) && !(event as KeyboardEvent).isComposing; // or it chooses a word
    if (!this.sendsOnKeyUp) return;
    event.preventDefault();
    event.stopPropagation();
  }

  enterKeyUp(event: Event): void {
    if (this.sendsOnKeyUp) this.submitForm(event);
    this.sendsOnKeyUp = false;
  }

  private sends(withControl: boolean): boolean {
    if (this.sendDisabled) return false;
    return this.sendOnEnter ? !withControl : withControl && !CorePlatform.isMobile();
  }

  private async loadSetting(): Promise<void> {
    try {
      this.sendOnEnter = !!await CoreConfig.get(CoreConstants.SETTINGS_SEND_ON_ENTER, CorePlatform.isMobile() ? 0 : 1);
    } catch {
      // without settings only the button sends
    }
  }
}

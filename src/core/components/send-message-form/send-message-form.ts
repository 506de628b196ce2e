import {
  Component,
  ElementRef,
  EventEmitter,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  Output,
  type SimpleChanges,
  ViewChild,
} from '@angular/core';
import { CoreUnsentText } from '@/core/classes/unsent-text';
import { CoreConstants } from '@/core/constants';
import { isOn } from '@/core/directives/flags';
import { CoreConfig } from '@/core/services/config';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Zone } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { toTypedText } from './typed-text';

/**
 * How long nobody has typed when the text is stored, in milliseconds. A text that was sent stays for as long, too: by
 * then, the page has stored it as something that is being sent.
 */
const PAUSE = 1000;

/** The field and the button for a new message, below a conversation. */
@Component({
  selector: 'core-send-message-form',
  templateUrl: './send-message-form.html',
  styleUrl: './send-message-form.scss',
  standalone: false,
})
export class CoreSendMessageFormComponent implements OnInit, OnChanges, OnDestroy {
  @Input() message = '';
  @Input() placeholder = '';
  /** Whether the field has the focus at the start, which opens the keyboard. */
  @Input({ transform: isOn }) showKeyboard = false;
  @Input({ transform: isOn }) sendDisabled = false;
  /** Where the text belongs. Who leaves without sending it finds it there again. */
  @Input() place?: string;

  /** Emits the message without spaces at its ends, and with line breaks as HTML. */
  @Output() readonly onSubmit = new EventEmitter<string>();
  @Output() readonly onResize = new EventEmitter<void>();

  @ViewChild('form') private form?: ElementRef<HTMLFormElement>;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private sendOnEnter = false;
  private sendsOnKeyUp = false;
  private settingObserver?: CoreEventObserver;
  /** What the device keeps of the text. */
  private kept = '';
  private keepTimer?: ReturnType<typeof setTimeout>;
  // the system may end an app that is in the background
  private readonly pauses = CorePlatform.pause.subscribe(() => this.keepText());

  ngOnInit(): void {
    void this.restoreText();
    void this.loadSetting();
    this.settingObserver = CoreEvents.on(
      CoreEvents.SEND_ON_ENTER_CHANGED,
      ({ sendOnEnter }) => {
        this.sendOnEnter = sendOnEnter;
      },
      CoreSites.getCurrentSiteId(),
    );
  }

  ngOnChanges({ place }: SimpleChanges): void {
    if (!place?.previousValue) return;
    // what was typed there is sent, or waits elsewhere
    this.kept = '';
    void this.textAt(place.previousValue as string).forget();
  }

  ngOnDestroy(): void {
    this.keepText();
    this.pauses.unsubscribe();
    this.settingObserver?.off();
  }

  submitForm(event: Event): void {
    event.preventDefault();
    event.stopPropagation();

    const text = this.message.trim();
    if (!text || this.sendDisabled) return;

    this.message = '';
    this.keepSoon();
    this.form?.nativeElement.querySelector('textarea')?.focus(); // the focus was on the button, which is disabled now
    CoreForms.triggerFormSubmittedEvent(this.form?.nativeElement, false, CoreSites.getCurrentSiteId());
    this.onSubmit.emit(CoreTextUtils.replaceNewLines(CoreTextUtils.escapeHTML(text), '<br>'));
  }

  /**
   * Puts a message that could not be sent into the field again. `text` is what `onSubmit` has emitted. If the user has
   * begun another message, that one stays, too.
   */
  putBack(text: string): void {
    this.message = [toTypedText(text), this.message].filter((part) => part).join('\n');
    this.keepText(); // the user may have left by now
  }

  keepSoon(): void {
    clearTimeout(this.keepTimer);
    this.keepTimer = Zone.runOutsideAngular(() => setTimeout(() => this.keepText(), PAUSE));
  }

  textareaResized(): void {
    this.onResize.emit();
  }

  /** Prevents a line break when the key is going to send the message. */
  enterKeyDown(event: Event, withControl = false): void {
    // while a word is being composed (as in Japanese), Enter only accepts the word
    this.sendsOnKeyUp = this.sends(withControl) && !(event as KeyboardEvent).isComposing;
    if (!this.sendsOnKeyUp) return;
    event.preventDefault();
    event.stopPropagation();
  }

  enterKeyUp(event: Event): void {
    if (this.sendsOnKeyUp) this.submitForm(event);
    this.sendsOnKeyUp = false;
  }

  private textAt(place: string): CoreUnsentText {
    return new CoreUnsentText(`unsent:${place}`, this.siteId);
  }

  private keepText(): void {
    clearTimeout(this.keepTimer);
    const { message, place } = this;
    if (!place || message === this.kept) return;
    this.kept = message;
    void (message ? this.textAt(place).set(message) : this.textAt(place).forget());
  }

  private async restoreText(): Promise<void> {
    if (!this.place || this.message) return;
    this.kept = await this.textAt(this.place).get();
    this.message ||= this.kept;
  }

  private sends(withControl: boolean): boolean {
    if (this.sendDisabled) return false;
    return this.sendOnEnter ? !withControl : withControl && !CorePlatform.isMobile();
  }

  private async loadSetting(): Promise<void> {
    try {
      this.sendOnEnter = !!(await CoreConfig.get(
        CoreConstants.SETTINGS_SEND_ON_ENTER,
        CorePlatform.isMobile() ? 0 : 1,
      ));
    } catch {
      // if the settings can't be read, messages are only sent with the button
    }
  }
}

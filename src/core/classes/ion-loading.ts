import type { BackButtonEvent } from '@/core/ionic';
import { LoadingController, Translate } from '@/core/singletons';
import { allowTaps, holdTaps } from '@/core/singletons/coming-overlays';
import { toSafeMessage } from '@/core/services/dom-utils/messages';
import { CoreUtils } from '@/core/services/utils';

/** Time before the dialog is shown, in milliseconds. Most operations end before that. */
const DELAY = 40;

/**
 * Priority for the device's back button. It is lower than that of alerts, which may be shown in front of the dialog.
 */
const BACK_BUTTON_PRIORITY = 99;

/**
 * A dialog that covers the screen while something is loaded. It is shown after a short time, and is taken away while an
 * alert is open.
 */
export class CoreIonLoadingElement {
  private scheduled = false;
  private paused = false;
  private overlay?: Promise<HTMLIonLoadingElement>;
  private readonly listeners: (() => unknown)[] = [];
  /**
   * Keeps the back button from leaving the page below while work is going on there. It doesn't cancel an upload either,
   * as a recording could be lost by one wrong press: that takes the button in the dialog.
   */
  private readonly onBackButton = (event: Event): void => {
    if (document.querySelector('ion-loading'))
      (event as BackButtonEvent).detail.register(BACK_BUTTON_PRIORITY, () => {
        this.leave?.();
      });
  };
  private cancel?: () => unknown;
  private leave?: () => unknown;

  /**
   * @param text The message, as HTML.
   */
  constructor(private text?: string) {}

  async present(): Promise<void> {
    if (this.paused || this.scheduled || this.overlay) return;

    this.scheduled = true;
    holdTaps(this);
    await CoreUtils.wait(DELAY);
    if (!this.scheduled) return;
    this.scheduled = false;
    await this.show();
  }

  async dismiss(data?: unknown, role?: string): Promise<void> {
    allowTaps(this, true);
    if (this.paused) this.paused = false;
    else if (this.scheduled) this.scheduled = false;
    else if (this.overlay) await this.hide(data, role);
    else return;

    this.listeners.forEach((listener) => listener());
  }

  /** Adds a function that is called when the dialog has been closed. */
  onDismiss(listener: () => unknown): void {
    this.listeners.push(listener);
  }

  /** Adds a button that stops what is going on. */
  allowCancel(cancel: () => unknown): void {
    this.cancel = cancel;
    if (this.overlay) void this.overlay.then((overlay) => this.addCancelButton(overlay));
  }

  /**
   * Lets the user close the dialog while the work goes on, with a button in it or with the device's back button. The
   * signal then tells the caller not to show the result any more.
   */
  allowLeaving(): AbortSignal {
    const left = new AbortController();
    this.leave = () => {
      left.abort();
      void this.dismiss();
    };
    this.allowCancel(this.leave);
    return left.signal;
  }

  /**
   * Hides the dialog until it is resumed.
   *
   * @param isComing Whether to hold back a dialog, too, that was asked for a moment ago and isn't shown yet.
   */
  async pause(isComing = false): Promise<void> {
    if (!this.overlay && !(isComing && this.scheduled)) return;
    this.paused = true;
    this.scheduled = false;
    allowTaps(this);
    await this.hide();
  }

  async resume(): Promise<void> {
    if (!this.paused) return;
    this.paused = false;
    await this.show();
  }

  async updateText(text: string): Promise<void> {
    this.text = text;
    const overlay = await this.overlay;
    if (overlay) overlay.message = toSafeMessage(text);
  }

  private async show(): Promise<void> {
    document.addEventListener('ionBackButton', this.onBackButton);
    this.overlay = LoadingController.create({ message: toSafeMessage(this.text) });
    const overlay = await this.overlay;
    // not awaited: once the dialog covers the screen, its animation need not have ended
    void overlay.present().finally(() => allowTaps(this));
    await this.addCancelButton(overlay);
  }

  private async addCancelButton(overlay: HTMLIonLoadingElement): Promise<void> {
    const { cancel } = this;
    if (!cancel) return;

    await overlay.componentOnReady();
    const button = document.createElement('ion-button');
    button.fill = 'clear';
    button.textContent = Translate.instant('core.cancel');
    button.addEventListener('click', () => cancel());
    overlay.querySelector('.loading-wrapper')?.append(button);
  }

  private async hide(data?: unknown, role?: string): Promise<void> {
    const coming = this.overlay;
    document.removeEventListener('ionBackButton', this.onBackButton);
    // set at once, as the dialog may still be being created, and must count as closed all the same
    this.overlay = undefined;
    const overlay = await coming;
    if (!overlay) return;
    // it may still be opening, which it does to the end, and the page below can be used already
    overlay.style.pointerEvents = 'none';
    await overlay.dismiss(data, role);
  }
}

import type { BackButtonEvent } from '@/core/ionic';
import { LoadingController, Translate } from '@/core/singletons';
import { toSafeMessage } from '@/core/services/dom-utils/messages';
import { CoreUtils } from '@/core/services/utils';

/** Quick operations end before their dialog shows. */
const DELAY = 40;

/** Below that of alerts, which may stand before the dialog. */
const BACK_BUTTON_PRIORITY = 99;

/** Dialogs that have been asked for, but don't cover the screen yet. */
const coming = new Set<CoreIonLoadingElement>();

let lastTapped: EventTarget | null = null;

// Who taps a button twice means it once, and the second tap is faster than the dialog.
document.addEventListener('click', (event) => {
  if (!event.isTrusted) return;
  if (coming.size && event.target === lastTapped) {
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  lastTapped = event.target;
}, true);

/** A loading dialog that blocks the screen. It waits a moment before it shows, and makes room for alerts. */
export class CoreIonLoadingElement {
  private scheduled = false;
  private paused = false;
  private overlay?: Promise<HTMLIonLoadingElement>;
  private readonly listeners: (() => unknown)[] = [];
  /** Nobody leaves the page below while something is being done there. An upload ends with its button only: a press must not cost a recording. */
  private readonly onBackButton = (event: Event): void => {
    if (document.querySelector('ion-loading')) (event as BackButtonEvent).detail.register(BACK_BUTTON_PRIORITY, () => { this.leave?.(); });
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
    coming.add(this);
    await CoreUtils.wait(DELAY);
    if (!this.scheduled) return;
    this.scheduled = false;
    await this.show();
  }

  async dismiss(data?: unknown, role?: string): Promise<void> {
    coming.delete(this);
    if (this.paused) this.paused = false;
    else if (this.scheduled) this.scheduled = false;
    else if (this.overlay) await this.hide(data, role);
    else return;

    this.listeners.forEach((listener) => listener());
  }

  /** Adds somebody who is told when the dialog has been dismissed. */
  onDismiss(listener: () => unknown): void {
    this.listeners.push(listener);
  }

  /** Offers to stop what is going on. */
  allowCancel(cancel: () => unknown): void {
    this.cancel = cancel;
    if (this.overlay) void this.overlay.then((overlay) => this.addCancelButton(overlay));
  }

  /** Lets the user go on with something else while it takes its time. The signal tells those who would show what comes of it. */
  allowLeaving(): AbortSignal {
    const left = new AbortController();
    this.leave = () => {
      left.abort();
      void this.dismiss();
    };
    this.allowCancel(this.leave);
    return left.signal;
  }

  /** Takes the dialog off the screen until it is resumed. */
  async pause(): Promise<void> {
    if (!this.overlay && !this.scheduled) return;
    this.paused = true;
    this.scheduled = false;
    coming.delete(this);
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
    void overlay.present().finally(() => coming.delete(this)); // what it covers need not wait for its animation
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
    const overlay = this.overlay;
    document.removeEventListener('ionBackButton', this.onBackButton);
    this.overlay = undefined; // from now on it counts as gone, also while it is still being created
    await (await overlay)?.dismiss(data, role);
  }
}

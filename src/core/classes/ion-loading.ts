import { LoadingController, Translate } from '@/core/singletons';
import { CoreUtils } from '@/core/services/utils';

/** Quick operations end before their dialog shows. */
const DELAY = 40;

/** A loading dialog that blocks the screen. It waits a moment before it shows, and makes room for alerts. */
export class CoreIonLoadingElement {
  private scheduled = false;
  private paused = false;
  private overlay?: Promise<HTMLIonLoadingElement>;
  private readonly listeners: (() => unknown)[] = [];
  private cancel?: () => unknown;

  /**
   * @param text The message, as HTML.
   */
  constructor(private text?: string) {}

  async present(): Promise<void> {
    if (this.paused || this.scheduled || this.overlay) return;

    this.scheduled = true;
    await CoreUtils.wait(DELAY);
    if (!this.scheduled) return;
    this.scheduled = false;
    await this.show();
  }

  async dismiss(data?: unknown, role?: string): Promise<void> {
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

  /** Takes the dialog off the screen until it is resumed. */
  async pause(): Promise<void> {
    if (!this.overlay) return;
    this.paused = true;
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
    if (overlay) overlay.message = text;
  }

  private async show(): Promise<void> {
    this.overlay = LoadingController.create({ message: this.text });
    const overlay = await this.overlay;
    void overlay.present(); // what it covers need not wait for its animation
    await this.addCancelButton(overlay);
  }

  private async addCancelButton(overlay: HTMLIonLoadingElement): Promise<void> {
    const { cancel } = this;
    if (!cancel) return;

    await overlay.componentOnReady();
    const button = document.createElement('ion-button');
    button.fill = 'clear';
    button.textContent = Translate.instant('core.cancel') as string;
    button.addEventListener('click', () => cancel());
    overlay.querySelector('.loading-wrapper')?.append(button);
  }

  private async hide(data?: unknown, role?: string): Promise<void> {
    const overlay = this.overlay;
    this.overlay = undefined; // from now on it counts as gone, also while it is still being created
    await (await overlay)?.dismiss(data, role);
  }
}

import { deviceTexts } from '../texts';
import { createIcon, type ScreenIcon } from './icons';
import { BASE_STYLES, SCREEN_STYLES } from './styles';

export interface ScreenOptions {
  title: string;
  /** Text of the close button. Without one, the button shows a cross. */
  closeText?: string;
  /** Whether the screen shows a picture or video. It is dark then. */
  media?: boolean;
  /** Styles for the content. */
  styles?: string;
}

/** The open screens, the latest one last. */
export const openScreens = new Set<DeviceScreen>();

/**
 * A screen that covers the whole page. Its bar has a title and a close button, and the back button of the device closes
 * the screen as well.
 */
export class DeviceScreen {
  readonly body = document.createElement('main');
  /** Resolves when the screen has been closed. */
  readonly closed: Promise<void>;
  private readonly host = document.createElement('div');
  private readonly dialog = document.createElement('dialog');
  private readonly bar = document.createElement('header');
  private readonly heading = document.createElement('h1');

  constructor({ title, closeText, media, styles }: ScreenOptions) {
    const style = document.createElement('style');
    style.textContent = BASE_STYLES + SCREEN_STYLES + (styles ?? '');
    this.dialog.classList.toggle('media', !!media);
    this.title = title;

    const close = closeText ? createButton(closeText) : createIconButton('close', deviceTexts.close);
    close.addEventListener('click', () => this.close());
    this.bar.append(close, this.heading);
    this.dialog.append(this.bar, this.body);
    this.host.attachShadow({ mode: 'open' }).append(style, this.dialog);
    // stops the event here, or Escape would also close something in the app below this screen
    this.host.addEventListener('keydown', (event) => {
      if (event.key === 'Escape') event.stopPropagation();
    });
    this.closed = new Promise((resolve) =>
      this.dialog.addEventListener('close', () => {
        openScreens.delete(this);
        this.host.remove();
        resolve();
      }),
    );

    openScreens.add(this);
    document.body.append(this.host);
    // a modal dialog is on top of everything that the app shows
    this.dialog.showModal();
  }

  set title(title: string) {
    this.heading.textContent = title;
    this.dialog.ariaLabel = title;
  }

  /** Adds a button at the end of the bar. */
  addAction(icon: ScreenIcon, label: string, action: () => void): HTMLButtonElement {
    const button = createIconButton(icon, label);
    button.addEventListener('click', action);
    this.bar.append(button);

    return button;
  }

  close(): void {
    this.dialog.close();
  }
}

export function createButton(text: string): HTMLButtonElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.textContent = text;

  return button;
}

export function createIconButton(icon: ScreenIcon, label: string): HTMLButtonElement {
  const button = createButton('');
  button.append(createIcon(icon));
  button.ariaLabel = button.title = label;

  return button;
}

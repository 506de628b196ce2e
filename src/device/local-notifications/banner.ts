import { createIconButton, openScreens } from '../screens/screen';
import { BASE_STYLES } from '../screens/styles';
import { deviceTexts } from '../texts';
import type { ShownNotification, ShowOptions } from './show';

const STYLES = `
  :host {
    position: fixed; inset: calc(8px + var(--ion-safe-area-top, 0px)) 8px auto; margin: 0 auto; border: 0; padding: 0; max-width: 480px;
    width: auto; background: none; overflow: visible;
  }
  article {
    display: flex; align-items: flex-start; gap: 4px; margin-block-end: 8px; border: 1px solid var(--line); border-radius: 16px; padding: 4px;
    background: var(--ion-overlay-background-color, var(--surface)); color: var(--text); box-shadow: 0 4px 24px rgb(0 0 0 / 25%);
  }
  .message { flex: 1; flex-direction: column; align-items: flex-start; min-width: 0; border-radius: 12px; padding: 8px 12px; text-align: start; }
  .message span { max-height: 7em; overflow: hidden; overflow-wrap: anywhere; white-space: pre-line; }
  @media (prefers-reduced-motion: no-preference) {
    article { animation: drop .25s ease-out; }
    @keyframes drop { from { transform: translateY(-24px); opacity: 0; } }
  }
`;

let host: HTMLElement | undefined;

/** Shows a notification at the top of the page until the user taps or closes it. */
export function showBanner({ title, body, onClick, onDismiss }: ShowOptions): ShownNotification {
  const banner = document.createElement('article');
  const message = document.createElement('button');
  const heading = document.createElement('strong');
  const text = document.createElement('span');
  heading.textContent = title;
  text.textContent = body;
  message.type = 'button';
  message.className = 'message';
  message.append(heading, text);

  const dismiss = createIconButton('close', deviceTexts.close);
  const close = (): void => {
    banner.remove();
    if (!host?.shadowRoot?.querySelector('article')) host?.hidePopover();
  };
  message.addEventListener('click', () => {
    close();
    onClick();
  });
  dismiss.addEventListener('click', () => {
    close();
    onDismiss();
  });
  banner.append(message, dismiss);
  void present(banner);

  return { close };
}

async function present(banner: HTMLElement): Promise<void> {
  // waits for screens of the device to be closed, as nothing outside of them can be tapped
  for (const screen of openScreens) await screen.closed;

  host ??= createHost();
  if (!host.isConnected) document.body.append(host);
  host.shadowRoot!.append(banner);
  host.showPopover();
}

function createHost(): HTMLElement {
  const element = document.createElement('div');
  const style = document.createElement('style');
  element.popover = 'manual';
  // makes screen readers read the notification without moving the focus to it
  element.role = 'status';
  style.textContent = BASE_STYLES + STYLES;
  element.attachShadow({ mode: 'open' }).append(style);

  return element;
}

import { createIconButton, openScreens } from '../screens/screen';
import { BASE_STYLES } from '../screens/styles';
import { deviceTexts } from '../texts';
import type { ShownNotification, ShowOptions } from './show';
import { letSwipeAway } from './swipe-away';

/** The height of the bar at the top of a page. Its buttons must not be covered, as people need them to go on. */
const HEADER_HEIGHT = '56px';

const STYLES = `
  :host {
    position: fixed; inset: calc(${HEADER_HEIGHT} + 8px + var(--ion-safe-area-top, 0px)) 8px auto; margin: 0 auto; border: 0; padding: 0; max-width: 480px;
    width: auto; background: none; overflow: visible;
  }
  article {
    display: flex; align-items: flex-start; gap: 4px; margin-block-end: 8px; border: 1px solid var(--line); border-radius: 16px; padding: 4px;
    background: var(--ion-overlay-background-color, var(--surface)); color: var(--text); box-shadow: 0 4px 24px rgb(0 0 0 / 25%);
    touch-action: none;
  }
  /* the others come up as these are closed, and none lies below the screen */
  article:nth-of-type(n + 4) { display: none; }
  @media (max-height: 560px) { article:nth-of-type(n + 2) { display: none; } }
  .message { flex: 1; flex-direction: column; align-items: flex-start; min-width: 0; border-radius: 12px; padding: 8px 12px; text-align: start; }
  .message span { max-height: 7em; overflow: hidden; overflow-wrap: anywhere; white-space: pre-line; }
  @media (prefers-reduced-motion: no-preference) {
    article { animation: drop .25s ease-out; }
    @keyframes drop { from { transform: translateY(-24px); opacity: 0; } }
  }
`;

let host: HTMLElement | undefined;

/** Shows a notification below the header of the page until the user taps it, closes it or pushes it away. */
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

  const dismissButton = createIconButton('close', deviceTexts.close);
  const closing = new AbortController();
  const close = (): void => {
    closing.abort();
    banner.remove();
    if (!host?.shadowRoot?.querySelector('article')) host?.hidePopover();
  };
  const dismiss = (): void => {
    close();
    onDismiss();
  };
  message.addEventListener('click', () => {
    close();
    onClick();
  });
  dismissButton.addEventListener('click', dismiss);
  letSwipeAway(banner, dismiss);
  banner.append(message, dismissButton);
  void present(banner, closing.signal);

  return { close };
}

async function present(banner: HTMLElement, closed: AbortSignal): Promise<void> {
  // waits for screens of the device to be closed, as nothing outside of them can be tapped
  for (const screen of openScreens) await screen.closed;
  if (closed.aborted) return;

  // a test begins with an empty page, where the old element would show the notifications of the test before
  if (!host?.isConnected) host = document.body.appendChild(createHost());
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

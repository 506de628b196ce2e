import { showBanner } from './banner';
import type { LocalNotification } from './local-notifications';

export interface ShowOptions {
  title: string;
  body: string;
  onClick: () => void;
  onDismiss: () => void;
}

export interface ShownNotification {
  close(): void;
}

/** Shows a notification through the system where the user allows it, else in the page. */
export function showNotification(notification: LocalNotification, onClick: () => void, onDismiss: () => void): ShownNotification {
  const options = { title: notification.title ?? '', body: getBody(notification), onClick, onDismiss };
  if (globalThis.Notification?.permission !== 'granted') return showBanner(options);
  try {
    return showInSystem(notification, options);
  } catch {
    return showBanner(options); // browsers of phones take notifications only from servers
  }
}

function showInSystem({ id, icon, sound }: LocalNotification, { title, body, onClick, onDismiss }: ShowOptions): ShownNotification {
  const shown = new Notification(title, {
    body,
    tag: String(id),
    silent: sound === null || sound === '',
    icon: icon?.startsWith('http') ? icon : undefined, // other addresses mean pictures in a phone's app
  });
  let isDone = false;
  shown.onclick = () => {
    isDone = true;
    window.focus();
    shown.close();
    onClick();
  };
  shown.onclose = () => { if (!isDone) onDismiss(); };

  return {
    close: () => {
      isDone = true;
      shown.close();
    },
  };
}

function getBody({ text }: LocalNotification): string {
  if (typeof text !== 'object') return text ?? '';

  return text.map(({ person, message }) => (person ? `${person}: ${message}` : message)).join('\n');
}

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

/** Shows a notification of the system if the user allows that, otherwise one in the page. */
export function showNotification(
  notification: LocalNotification,
  onClick: () => void,
  onDismiss: () => void,
): ShownNotification {
  const options = { title: notification.title ?? '', body: getBody(notification), onClick, onDismiss };
  if (globalThis.Notification?.permission !== 'granted') return showBanner(options);
  try {
    return showInSystem(notification, options);
  } catch {
    // on phones, browsers only allow pages to show notifications through a service worker
    return showBanner(options);
  }
}

function showInSystem(
  { id, icon, sound }: LocalNotification,
  { title, body, onClick, onDismiss }: ShowOptions,
): ShownNotification {
  const shown = new Notification(title, {
    body,
    tag: String(id),
    silent: sound === null || sound === '',
    // other addresses refer to pictures inside a native app, which browsers don't have
    icon: icon?.startsWith('http') ? icon : undefined,
  });
  let isDone = false;
  shown.onclick = () => {
    isDone = true;
    window.focus();
    shown.close();
    onClick();
  };
  shown.onclose = () => {
    if (!isDone) onDismiss();
  };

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

import { filter, map, type Observable, Subject } from 'rxjs';
import { afterSplashScreen } from '../splash-screen';
import type { DeviceLocalNotifications, LocalNotification, LocalNotificationEvent } from './local-notifications';
import { runAt } from './long-timer';
import { showNotification, type ShownNotification } from './show';

const STORAGE_KEY = 'device.notifications';

/**
 * Notifications that the page shows by itself when it is time. If the page was closed at that time, they are shown when
 * it is opened again.
 */
export class WebLocalNotifications implements DeviceLocalNotifications {
  readonly isAvailable = true;
  private readonly events = new Subject<{ name: LocalNotificationEvent; notification: LocalNotification }>();
  private readonly scheduled: Map<number, LocalNotification>;
  private readonly timers = new Map<number, () => void>();
  private readonly shown = new Map<number, ShownNotification & { notification: LocalNotification }>();

  constructor() {
    const stored = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '[]') as LocalNotification[];
    this.scheduled = new Map(stored.map((notification) => [notification.id, notification]));
    const start = (): void => this.scheduled.forEach((notification) => this.startTimer(notification));
    // Before the first page is there, nobody could open what a notification is about. But in a tab that nobody looks at,
    // browsers don't finish that page.
    if (document.hidden) start();
    else {
      afterSplashScreen(start);
      document.addEventListener('visibilitychange', start, { once: true });
    }
  }

  askPermission(): void {
    // until the user has answered, the page shows the notifications itself
    if (globalThis.Notification?.permission === 'default') void Notification.requestPermission();
  }

  async schedule(notification: LocalNotification): Promise<void> {
    const { id, trigger } = notification;
    const known = this.scheduled.get(id);
    const entry =
      trigger?.at === undefined
        ? notification
        : { ...notification, trigger: { ...trigger, at: new Date(trigger.at).getTime() } };
    this.scheduled.set(id, entry);
    try {
      this.save();
    } catch (error) {
      if (known) this.scheduled.set(id, known);
      else this.scheduled.delete(id);
      throw error;
    }
    this.startTimer(entry);
    this.emit(known ? 'update' : 'schedule', entry);
  }

  async cancel(ids: number | number[]): Promise<void> {
    for (const id of [ids].flat()) {
      const notification = this.scheduled.get(id);
      this.timers.get(id)?.();
      this.timers.delete(id);
      this.scheduled.delete(id);
      this.shown.get(id)?.close();
      this.shown.delete(id);
      if (notification) this.emit('cancel', notification);
    }
    this.save();
  }

  async getAllScheduled(): Promise<LocalNotification[]> {
    return structuredClone([...this.scheduled.values()]);
  }

  async getAllTriggered(): Promise<LocalNotification[]> {
    const shown = [...this.shown.values()].map(({ notification }) => notification);
    // those that wait for the first page
    const late = [...this.scheduled.values()].filter((notification) => getTime(notification) <= Date.now());
    return structuredClone([...shown, ...late]);
  }

  async isTriggered(id: number): Promise<boolean> {
    return this.shown.has(id);
  }

  on(event: LocalNotificationEvent): Observable<LocalNotification> {
    return this.events.pipe(
      filter(({ name }) => name === event),
      map(({ notification }) => notification),
    );
  }

  async createChannel(): Promise<void> {
    // browsers have no channels for notifications, so there is nothing to do
  }

  private save(): void {
    localStorage.setItem(STORAGE_KEY, JSON.stringify([...this.scheduled.values()]));
  }

  private emit(name: LocalNotificationEvent, notification: LocalNotification): void {
    this.events.next({ name, notification });
  }

  private startTimer(notification: LocalNotification): void {
    this.timers.get(notification.id)?.();
    this.timers.set(
      notification.id,
      runAt(getTime(notification), () => this.fire(notification)),
    );
  }

  private fire(notification: LocalNotification): void {
    const { id } = notification;
    const end = (event: LocalNotificationEvent) => (): void => {
      // asked here, as the user has just seen what the permission is for
      this.askPermission();
      this.shown.delete(id);
      this.emit(event, notification);
    };
    this.timers.delete(id);
    this.scheduled.delete(id);
    this.save();
    this.emit('trigger', notification);
    this.shown.get(id)?.close();
    this.shown.set(id, { notification, ...showNotification(notification, end('click'), end('clear')) });
  }
}

/** When a notification is shown, in milliseconds. 0 means at once. */
function getTime({ trigger }: LocalNotification): number {
  return Number(trigger?.at ?? 0);
}

import type { IonRouterOutlet } from '@/core/ionic';

interface PageStack {
  runningTask?: Promise<unknown>;
  wait<T>(change: () => Promise<T>): Promise<T>;
}

/**
 * Lets pages change one after the other, in all outlets. Ionic 9.0.5 begins all changes together that were asked for
 * during another one. After two steps back while a page was opening, the screen was empty, as the first step hid the page
 * to which the second had led.
 */
export function keepPageInSight(outlet: IonRouterOutlet): void {
  const stacks = Object.getPrototypeOf(outlet['stackCtrl']) as PageStack;
  stacks.wait = async function (change) {
    while (this.runningTask) await this.runningTask;
    const running = (this.runningTask = change());
    try {
      return await running;
    } finally {
      this.runningTask = undefined;
    }
  };
}

import { Injectable } from '@angular/core';
import { type Observable, Subject } from 'rxjs';
import { CoreSitesReadingStrategy } from '@/core/services/sites/reading-strategy';
import { whenReleased } from '@/core/singletons/idle';

/** Tells whether somebody who has seen the earlier value would miss something of the later one. */
export type CoreLoadComparison<T> = (earlier: T, later: T) => boolean | Promise<boolean>;

/**
 * Lets a page and the components inside it show stored data first, and tells the page once when the site has answered something else.
 *
 * A page provides it (`providers: [CoreLoadsManager]`). A component without such a page makes one for itself, and then reads as usual.
 */
@Injectable()
export class CoreLoadsManager {
  private readonly refreshes = new Subject<void>();
  /** The page has to load again. */
  readonly onRefreshPage: Observable<void> = this.refreshes;

  private isFirstLoad = true;
  private pendingRequests = 0;
  private hasChanges = false;

  startPageLoad(page: object, firstLoad: boolean): CoreLoadWatcher {
    void page;
    this.isFirstLoad = firstLoad;
    return this.createWatcher();
  }

  startComponentLoad(component: object): CoreLoadWatcher {
    void component;
    return this.createWatcher();
  }

  private createWatcher(): CoreLoadWatcher {
    // later loads follow a change, and have to show it
    const strategy = this.isFirstLoad && this.refreshes.observed ? CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND : undefined;
    return new CoreLoadWatcher(strategy, () => this.pendingRequests++, (changed) => void this.endRequest(changed));
  }

  private async endRequest(changed: boolean): Promise<void> {
    this.pendingRequests--;
    this.hasChanges ||= changed;
    if (this.pendingRequests || !this.hasChanges) return;
    this.hasChanges = false;
    await whenReleased();
    this.refreshes.next();
  }
}

/** Looks after the requests of one load. */
export class CoreLoadWatcher {
  constructor(
    private readonly strategy: CoreSitesReadingStrategy | undefined,
    private readonly onRequestStart: () => void,
    private readonly onRequestEnd: (changed: boolean) => void,
  ) {}

  /** How the requests of this load are to be read. */
  getReadingStrategy(): CoreSitesReadingStrategy | undefined {
    return this.strategy;
  }

  /** The first value of a request. When a later one differs, the page is told. By default they are compared as JSON. */
  watchRequest<T>(request: Observable<T>, hasMeaningfulChanges?: CoreLoadComparison<T>): Promise<T> {
    this.onRequestStart();
    return new Promise((resolve, reject) => {
      let isDifferent: ((later: T) => boolean | Promise<boolean>) | undefined;
      let changed: boolean | Promise<boolean> = false;
      const end = async (): Promise<void> => this.onRequestEnd(await Promise.resolve(changed).catch(() => true));
      request.subscribe({
        next: (value) => {
          if (isDifferent) {
            changed = isDifferent(value);
            return;
          }
          isDifferent = hasMeaningfulChanges ? (later) => hasMeaningfulChanges(value, later) : createJsonComparison(value);
          resolve(value);
        },
        error: (error: Error) => {
          reject(error); // without effect when there is a value, which is then good enough
          void end();
        },
        complete: () => void end(),
      });
    });
  }
}

/** Who gets the value may change it, therefore its text is kept. */
function createJsonComparison(value: unknown): (later: unknown) => boolean {
  const text = JSON.stringify(value);
  return (later) => JSON.stringify(later) !== text;
}

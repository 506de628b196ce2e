import { Injectable } from '@angular/core';
import {
  type CanDeactivate,
  NavigationCancel,
  NavigationCancellationCode,
  NavigationEnd,
  NavigationError,
} from '@angular/router';
import { filter, take } from 'rxjs';
import { Router } from '@/core/singletons';

/** A page that can refuse to be left, for example because of changes that are not saved. */
export interface CanLeave {
  canLeave(): Promise<boolean>;
}

/** Calls `canLeave` of the page that is being left. */
@Injectable({ providedIn: 'root' })
export class CanLeaveGuard implements CanDeactivate<Partial<CanLeave> | null> {
  /** The page that can be left, until another one is open. */
  private leaving?: Partial<CanLeave>;

  async canDeactivate(page: Partial<CanLeave> | null): Promise<boolean> {
    // the new page has led to another one, such as the first page of a tab, and the user has answered already
    if (!page?.canLeave || page === this.leaving) return true;
    try {
      if (!(await page.canLeave())) return false;
    } catch {
      // the user has closed the question, which rejects, and wants to stay
      return false;
    }
    this.leaving = page;
    Router.events
      .pipe(
        filter(
          (event) =>
            event instanceof NavigationEnd ||
            event instanceof NavigationError ||
            (event instanceof NavigationCancel && event.code !== NavigationCancellationCode.Redirect),
        ),
        take(1),
      )
      .subscribe(() => (this.leaving = undefined));
    return true;
  }
}

/*
 * Binds the general list and swipe managers to feedback attempts, both working on the same kind of
 * source.
 */
import type { ActivatedRouteSnapshot } from '@angular/router';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import type { AddonModFeedbackAttempt } from '../types';
import type { AddonModFeedbackAttemptsSource } from './attempts-source';

export class AddonModFeedbackAttemptsManager extends CoreListItemsManager<
  AddonModFeedbackAttempt,
  AddonModFeedbackAttemptsSource
> {}

export class AddonModFeedbackAttemptsSwipeManager extends CoreSwipeNavigationItemsManager<
  AddonModFeedbackAttempt,
  AddonModFeedbackAttemptsSource
> {
  protected override getSelectedItemPathFromRoute({ params }: ActivatedRouteSnapshot): string | null {
    // Has to equal what the source's getItemPath returns, the attempt id as text, for the current
    // attempt to be found among the items.
    return params['attemptId'] as string;
  }
}

import type { ActivatedRouteSnapshot } from '@angular/router';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import type { CoreUserParticipant } from '../types';
import type { CoreUserParticipantsSource } from './participants-source';

/** Lets people swipe from one participant to the next, in the order of the list. */
export class CoreUserSwipeItemsManager extends CoreSwipeNavigationItemsManager<
  CoreUserParticipant,
  CoreUserParticipantsSource
> {
  protected override getSelectedItemPathFromRoute({ params }: ActivatedRouteSnapshot): string | null {
    return (params['userId'] as string | undefined) ?? null;
  }
}

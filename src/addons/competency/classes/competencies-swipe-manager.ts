import type { ActivatedRoute, ActivatedRouteSnapshot } from '@angular/router';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import type { CoreRoutedItemsManagerSource } from '@/core/classes/items-management/routed-items-manager-source';
import type {
  AddonCompetencyDataForCourseCompetenciesPageCompetency,
  AddonCompetencyDataForPlanPageCompetency,
} from '../types';
import type { AddonCompetencyCompetenciesSource } from './competencies-source';

type Item = AddonCompetencyDataForPlanPageCompetency | AddonCompetencyDataForCourseCompetenciesPageCompetency;

/** Leads from one competency to the next, of a plan or a course. */
export class AddonCompetencyCompetenciesSwipeManager extends CoreSwipeNavigationItemsManager<
  Item,
  CoreRoutedItemsManagerSource<Item>
> {
  /** @param route That of the page, which may load its competency while the user is somewhere else. */
  constructor(
    source: AddonCompetencyCompetenciesSource,
    private readonly route: ActivatedRoute,
  ) {
    // Plans and courses have items of different types. That does no harm here, as the source only gets back the items
    // that it has given.
    super(source);
  }

  protected override getCurrentPageRoute(): ActivatedRoute {
    return this.route;
  }

  /** The path of the page may begin with that of the plan. */
  protected override getSelectedItemPathFromRoute({ params }: ActivatedRouteSnapshot): string | null {
    return (params['competencyId'] as string | undefined) ?? null;
  }
}

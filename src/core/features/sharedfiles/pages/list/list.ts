/*
 * Takes the settings of the list from the route once, when the page is created, and works out the
 * title again for each path given to calculateTitle.
 */
import { Component } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';
import { getListTitle } from '../../list-title';

/** The files that other apps have shared with an account. */
@Component({ selector: 'page-core-shared-files-list', templateUrl: './list.html', standalone: false })
export class CoreSharedFilesListPage {
  readonly siteId = CoreNavigator.getRouteParam('siteId') ?? '';
  readonly mimetypes = CoreNavigator.getRouteParam<string[]>('mimetypes');
  readonly manage = CoreNavigator.getRouteBooleanParam('manage') ?? false;
  readonly path = CoreNavigator.getRouteParam('path') ?? '';
  readonly showSitePicker = !CoreNavigator.getRouteParam<unknown>('hideSitePicker');
  /**
   * Has to come after path, as fields are initialised in the order of their declaration.
   */
  title = getListTitle(this.path);

  calculateTitle(path: string): void {
    this.title = getListTitle(path);
  }
}

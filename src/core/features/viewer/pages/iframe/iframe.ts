import { Component, type OnInit } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';

/** Shows any web page under a title. */
@Component({ selector: 'page-core-viewer-iframe', templateUrl: './iframe.html', standalone: false })
export class CoreViewerIframePage implements OnInit {
  title?: string;
  url?: string;
  /** Whether the user is logged in there when it is a page of the site. */
  autoLogin = true;

  ngOnInit(): void {
    this.title = CoreNavigator.getRouteParam('title');
    this.url = CoreNavigator.getRouteParam('url');
    const autoLogin = CoreNavigator.getRouteParam<boolean | string>('autoLogin');
    this.autoLogin = typeof autoLogin === 'boolean' ? autoLogin : autoLogin !== 'no';
  }
}

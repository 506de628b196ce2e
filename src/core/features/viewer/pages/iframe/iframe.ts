import { Component, type OnInit } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUrlUtils } from '@/core/services/url-utils';

/** Shows any web page under a title. */
@Component({ selector: 'page-core-viewer-iframe', templateUrl: './iframe.html', styleUrl: './iframe.scss', standalone: false })
export class CoreViewerIframePage implements OnInit {
  title?: string;
  url?: string;
  /** Whose page it is: anybody can write an address that opens this page, under any title. */
  host?: string;
  /** Whether the user is logged in there when it is a page of the site. */
  autoLogin = true;

  ngOnInit(): void {
    this.title = CoreNavigator.getRouteParam('title');
    const url = CoreNavigator.getRouteParam<string>('url');
    const isPage = !!url && CoreUrlUtils.isHttpURL(url);
    if (isPage || url && CoreUrlUtils.isLocalFileUrl(url)) this.url = url;
    if (isPage && !CoreUrlUtils.isLocalFileUrl(url) && URL.canParse(url)) this.host = new URL(url).host;
    const autoLogin = CoreNavigator.getRouteParam<boolean | string>('autoLogin');
    this.autoLogin = typeof autoLogin === 'boolean' ? autoLogin : autoLogin !== 'no';
  }
}

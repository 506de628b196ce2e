import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute, type Params } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUrlUtils } from '@/core/services/url-utils';

/** Shows any web page under a title. */
@Component({
  selector: 'page-core-viewer-iframe',
  templateUrl: './iframe.html',
  styleUrl: './iframe.scss',
  standalone: false,
})
export class CoreViewerIframePage implements OnInit, OnDestroy {
  title?: string;
  url?: string;
  /** The host of the page, which is shown to the user. Anybody can write a link that opens this page with any title. */
  host?: string;
  /** Whether the user is logged in automatically on pages of the site. */
  autoLogin = true;

  private readonly route = inject(ActivatedRoute);
  private paramsSubscription?: Subscription;

  ngOnInit(): void {
    // When a link leads to another web page, this page stays and only its parameters change.
    this.paramsSubscription = CoreNavigator.watchParams(this.route).subscribe((params) => this.open(params));
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
  }

  private open(params: Params): void {
    this.title = CoreNavigator.getRouteParam('title', { params });
    const url = CoreNavigator.getRouteParam('url', { params });
    const isPage = !!url && CoreUrlUtils.isHttpURL(url);
    this.url = isPage || (url && CoreUrlUtils.isLocalFileUrl(url)) ? url : undefined;
    this.host = isPage && !CoreUrlUtils.isLocalFileUrl(url) && URL.canParse(url) ? new URL(url).host : undefined;
    const autoLogin = CoreNavigator.getRouteParam<boolean | string>('autoLogin', { params });
    this.autoLogin = typeof autoLogin === 'boolean' ? autoLogin : autoLogin !== 'no';
  }
}

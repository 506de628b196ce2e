import { Injectable } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreLogger } from '@/core/singletons/logger';
import { makeSingletonProxy } from '@/core/singletons';

export enum CoreAnalyticsEventType {
  VIEW_ITEM = 'view_item',
  VIEW_ITEM_LIST = 'view_item_list',
  PUSH_NOTIFICATION = 'push_notification',
  DOWNLOAD_FILE = 'download_file',
}

/** Ids of the viewed items, and the activity or feature to which they belong. */
export type CoreAnalyticsData = Record<string, string | number | boolean | undefined>;

export type CoreAnalyticsEvent =
  | {
      type: CoreAnalyticsEventType.VIEW_ITEM | CoreAnalyticsEventType.VIEW_ITEM_LIST;
      /** The web-service function that has read the data of the page. */
      ws: string;
      name: string;
      data?: CoreAnalyticsData;
      /** Path of the same page on the site, beginning with "/". */
      url?: string;
    }
  | { type: CoreAnalyticsEventType.PUSH_NOTIFICATION; eventName: string; data: CoreAnalyticsData }
  | { type: CoreAnalyticsEventType.DOWNLOAD_FILE; fileUrl: string };

/** Receives the events. */
export interface CoreAnalyticsBackEnd {
  enable(on: boolean): Promise<void>;
  logEvent(event: CoreAnalyticsEvent): Promise<void>;
}

/** Reports which functions of the app are used. */
@Injectable({ providedIn: 'root' })
export class CoreAnalyticsService {
  private readonly logger = CoreLogger.getInstance('CoreAnalyticsService');
  private backEnd?: CoreAnalyticsBackEnd;

  /** Sets the receiver of the events. Without one, nothing is reported. */
  setBackEnd(backEnd: CoreAnalyticsBackEnd | undefined): void {
    this.backEnd = backEnd;
  }

  isAnalyticsAvailable(): boolean {
    return !!CoreConstants.CONFIG.enableanalytics && !!this.backEnd;
  }

  async enableAnalytics(on: boolean): Promise<void> {
    if (this.isAnalyticsAvailable()) await this.backEnd?.enable(on);
  }

  /** Reports an event. Never rejects, as the page that calls this must work in any case. */
  async logEvent(event: CoreAnalyticsEvent): Promise<void> {
    if (!this.isAnalyticsAvailable()) return;
    try {
      if (await CoreConfig.get(CoreConstants.SETTINGS_ANALYTICS_ENABLED, 1)) await this.backEnd?.logEvent(event);
    } catch (error) {
      this.logger.error('Error logging event', event.type, error);
    }
  }
}

export const CoreAnalytics = makeSingletonProxy(CoreAnalyticsService);

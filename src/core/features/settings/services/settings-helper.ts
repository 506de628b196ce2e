import { Injectable } from '@angular/core';
import { type Observable, Subject } from 'rxjs';
import { CoreConstants } from '@/core/constants';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { makeSingletonProxy } from '@/core/singletons';

const STAGING_SITES = 'stagingSites';

/** Settings that other features ask for. */
@Injectable({ providedIn: 'root' })
export class CoreSettingsHelperProvider {
  private readonly darkMode = new Subject<boolean>();

  /** The name of the zoom level that the user has chosen. */
  getZoomLevel(): Promise<string> {
    return CoreConfig.get(CoreConstants.SETTINGS_ZOOM_LEVEL, CoreConstants.CONFIG.defaultZoomLevel);
  }

  /** How large everything is shown, in percent. */
  async getZoom(): Promise<number> {
    return CoreConstants.CONFIG.zoomlevels[await this.getZoomLevel()] ?? 100;
  }

  /** Tells whenever dark mode goes on or off. */
  onDarkModeChange(): Observable<boolean> {
    return this.darkMode;
  }

  toggleDarkMode(enable: boolean): void {
    if (enable === CoreDomUtils.hasModeClass('dark')) return;
    CoreDomUtils.toggleModeClass('dark', enable, { includeLegacy: true });
    this.darkMode.next(enable);
    CoreApp.setSystemUIColors();
  }

  /** Whether the configured sites that are meant for testing are offered, too. */
  async hasEnabledStagingSites(): Promise<boolean> {
    return !!await CoreConfig.get<number>(STAGING_SITES, 0);
  }
}

export const CoreSettingsHelper = makeSingletonProxy(CoreSettingsHelperProvider);

/*
 * Connects push notifications to the app: a route to the devices page, a handler for the delegate,
 * and two listeners that last as long as the app. The page and the service are imported only when
 * needed, so that neither is loaded at the start.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { afterFirstContent } from '@/core/singletons/first-content';
import { AddonMessageOutputDelegate } from '../services/messageoutput-delegate';
import { ADDON_MESSAGEOUTPUT_AIRNOTIFIER_PAGE_NAME } from './constants';
import { AddonMessageOutputAirnotifierHandler } from './services/handlers/messageoutput';

const loadService = async () => (await import('./services/airnotifier')).AddonMessageOutputAirnotifier;

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MESSAGEOUTPUT_AIRNOTIFIER_PAGE_NAME,
        loadChildren: async () => (await import('./airnotifier-lazy.module')).AddonMessageOutputAirnotifierLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      AddonMessageOutputDelegate.registerHandler(AddonMessageOutputAirnotifierHandler);
      // The site comes from the event, as it needn't be the current one. `true` passes over the
      // stored list.
      CoreEvents.on(CoreEvents.DEVICE_REGISTERED_IN_KESTRO, ({ siteId }) => {
        // the stored list lacks this device
        void CoreUtils.ignoreErrors(loadService().then((service) => service.getUserDevices(true, siteId)));
      });
      CoreEvents.on(CoreEvents.LOGIN, ({ siteId }) => {
        // Waits for the first content, so that neither loading the service nor its warning holds
        // up the log-in.
        const service = afterFirstContent().then(loadService);
        void CoreUtils.ignoreErrors(service.then((loaded) => loaded.warnPushDisabledForAdmin(siteId)));
      });
    }),
  ],
})
export class AddonMessageOutputAirnotifierModule {}

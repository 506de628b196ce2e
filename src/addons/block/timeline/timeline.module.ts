import { NgModule, provideAppInitializer } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { TIMELINE_OUTDATED } from './constants';
import { AddonBlockTimelineHandler } from './services/block-handler';

const WORK = /^(mod|core_completion)_/;

/** What somebody has sent for an activity may be what the timeline asks for. */
export function followWork(): void {
  CoreEvents.on(CoreEvents.CHANGE_ARRIVED, async ({ method, siteId }) => {
    if (!WORK.test(method)) return;
    const { AddonBlockTimeline } = await import('./services/timeline');
    // if this fails, the stored answers expire by themselves within minutes
    await CoreUtils.ignoreErrors(AddonBlockTimeline.expireActionEvents(siteId));
    CoreEvents.trigger(TIMELINE_OUTDATED, {}, siteId);
  });
}

@NgModule({ providers: [provideBlockHandler(AddonBlockTimelineHandler), provideAppInitializer(followWork)] })
export class AddonBlockTimelineModule {}

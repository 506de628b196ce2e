import type { PopoverOptions } from '@/core/ionic';
import { PopoverController } from '@/core/singletons';
import { nameDialog } from '@/core/singletons/dom/names';
import { closeOnNavigation } from './close-on-navigation';

export interface CorePopoverOptions extends Omit<PopoverOptions, 'event'> {
  /** Says what the popover belongs to. */
  event?: Event;
  /** Whether to wait until the popover has left the screen. Otherwise its data come as soon as it starts to close. */
  waitForDismissCompleted?: boolean;
}

/** Opens a popover and answers what it closes with. */
export async function openPopover<T>({ waitForDismissCompleted, ...options }: CorePopoverOptions): Promise<T | undefined> {
  const target = options.event?.target; // an event that is over may know it no longer
  const popover = await PopoverController.create(options);
  const dismissed = waitForDismissCompleted ? popover.onDidDismiss<T>() : popover.onWillDismiss<T>();
  const navigations = closeOnNavigation(popover);
  try {
    await popover.present();
    // a finger leaves no focus that would tell what has opened it
    if (target instanceof Element) nameDialog(popover, popover, target.closest('ion-button, ion-item, button') ?? target);
    return (await dismissed).data;
  } finally {
    navigations.unsubscribe();
  }
}

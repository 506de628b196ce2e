import type { PopoverOptions } from '@/core/ionic';
import { PopoverController } from '@/core/singletons';
import { controlOf, whileComing } from '@/core/singletons/coming-overlays';
import { nameDialog } from '@/core/singletons/dom/names';
import { closeOnNavigation } from './close-on-navigation';

export interface CorePopoverOptions extends Omit<PopoverOptions, 'event'> {
  /** The event that opens the popover. Its element is the one beside which the popover is shown. */
  event?: Event;
  /** Whether to wait until the popover is hidden. Otherwise, its result is answered as soon as it begins to close. */
  waitForDismissCompleted?: boolean;
}

/** Opens a popover and answers what it closes with. */
export async function openPopover<T>({
  waitForDismissCompleted,
  ...options
}: CorePopoverOptions): Promise<T | undefined> {
  // read at once, as an event loses its target when it has been handled
  const target = options.event?.target;
  const creating = PopoverController.create(options);
  const navigations = closeOnNavigation(creating);
  const open = async () => {
    const popover = await creating;
    const dismissed = waitForDismissCompleted ? popover.onDidDismiss<T>() : popover.onWillDismiss<T>();
    await popover.present();
    return { popover, dismissed };
  };
  try {
    const { popover, dismissed } = await whileComing(open());
    // After a tap, the focus doesn't show which element has opened the popover, so its name comes from the event.
    if (target instanceof Element) nameDialog(popover, popover, controlOf(target));
    return (await dismissed).data;
  } finally {
    navigations.unsubscribe();
  }
}

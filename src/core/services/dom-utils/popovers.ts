import type { PopoverOptions } from '@/core/ionic';
import { PopoverController } from '@/core/singletons';

export interface CorePopoverOptions extends Omit<PopoverOptions, 'event'> {
  /** Says what the popover belongs to. */
  event?: Event;
  /** Whether to wait until the popover has left the screen. Otherwise its data come as soon as it starts to close. */
  waitForDismissCompleted?: boolean;
}

/** Opens a popover and answers what it closes with. */
export async function openPopover<T>({ waitForDismissCompleted, ...options }: CorePopoverOptions): Promise<T | undefined> {
  const popover = await PopoverController.create(options);
  const dismissed = waitForDismissCompleted ? popover.onDidDismiss<T>() : popover.onWillDismiss<T>();
  await popover.present();
  return (await dismissed).data;
}

import type { Subscription } from 'rxjs';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreModalLateralTransitionEnter, CoreModalLateralTransitionLeave } from '@/core/classes/modal-lateral-transition';
import type { CorePasswordModalParams, CorePasswordModalResponse } from '@/core/components/password-modal/password-modal';
import type { ModalOptions } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ModalController, Translate } from '@/core/singletons';
import { closeOnNavigation } from './close-on-navigation';

export interface CoreModalOptions extends ModalOptions {
  /** Whether to wait until the modal has left the screen. Otherwise its data come as soon as it starts to close. */
  waitForDismissCompleted?: boolean;
  /** Whether a navigation closes the modal. True by default. */
  closeOnNavigate?: boolean;
}

/**
 * Opens a modal and answers what it closes with. While a component is on the screen, opening it again only waits for it.
 */
export async function openModal<T>({ waitForDismissCompleted, closeOnNavigate = true, ...options }: CoreModalOptions): Promise<T | undefined> {
  const { displayedModals } = CoreDomUtils;
  const { component } = options;
  const shown = displayedModals.get(component);
  const creating = shown ?? ModalController.create(options);
  if (!shown) displayedModals.set(component, creating);

  let navigations: Subscription | undefined;
  try {
    const modal = await creating;
    const dismissed = waitForDismissCompleted ? modal.onDidDismiss<T>() : modal.onWillDismiss<T>();
    if (!shown) {
      if (closeOnNavigate) navigations = closeOnNavigation(modal);
      await modal.present();
    }
    return (await dismissed).data;
  } finally {
    navigations?.unsubscribe();
    if (!shown) displayedModals.delete(component);
  }
}

/** Opens a modal at the end edge of the screen. */
export function openSideModal<T>(options: CoreModalOptions): Promise<T | undefined> {
  return CoreDomUtils.openModal<T>({
    cssClass: 'core-modal-lateral',
    showBackdrop: true,
    backdropDismiss: true,
    enterAnimation: CoreModalLateralTransitionEnter,
    leaveAnimation: CoreModalLateralTransitionLeave,
    ...options,
  });
}

/** Asks for a password and has it checked. Rejects when the user cancels, or with the error that ended the check. */
export async function promptPassword(params: CorePasswordModalParams = {}): Promise<CorePasswordModalResponse> {
  const { CorePasswordModalComponent } = await import('@/core/components/password-modal/password-modal.module');
  const result = await CoreDomUtils.openModal<CorePasswordModalResponse | Error>({
    cssClass: 'core-password-modal',
    showBackdrop: true,
    backdropDismiss: true,
    component: CorePasswordModalComponent,
    componentProps: params,
  });

  if (!result) throw new CoreCanceledError('');
  if (!('password' in result)) throw result;
  return result;
}

/** Shows an image on the whole screen. */
export async function viewImage(image: string, title?: string | null, component?: string, componentId?: string | number): Promise<void> {
  if (!image) return;
  const { CoreViewerImageComponent } = await import('@/core/features/viewer/components/components.module');
  await CoreDomUtils.openModal({
    component: CoreViewerImageComponent,
    componentProps: { title, image, component, componentId },
    cssClass: 'core-modal-transparent',
    htmlAttributes: { 'aria-label': title || Translate.instant('core.imageviewer') }, // it has no heading
  });
}

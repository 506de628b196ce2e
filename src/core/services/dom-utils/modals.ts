import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import {
  CoreModalLateralTransitionEnter,
  CoreModalLateralTransitionLeave,
} from '@/core/classes/modal-lateral-transition';
import type {
  CorePasswordModalParams,
  CorePasswordModalResponse,
} from '@/core/components/password-modal/password-modal';
import type { ModalOptions } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ModalController, Translate } from '@/core/singletons';
import { whileComing } from '@/core/singletons/coming-overlays';
import { closeOnNavigation } from './close-on-navigation';

export interface CoreModalOptions extends ModalOptions {
  /** Whether to wait until the modal is hidden. Otherwise, its result is answered as soon as it begins to close. */
  waitForDismissCompleted?: boolean;
  /** Whether the modal closes when another page opens. True by default. */
  closeOnNavigate?: boolean;
}

/** Opens a modal, and answers its result. If the same component is open already, waits for its result. */
export async function openModal<T>({
  waitForDismissCompleted,
  closeOnNavigate = true,
  ...options
}: CoreModalOptions): Promise<T | undefined> {
  const { displayedModals } = CoreDomUtils;
  const { component } = options;
  const shown = displayedModals.get(component);
  const creating = shown ?? ModalController.create(options);
  if (!shown) displayedModals.set(component, creating);

  const navigations = shown || !closeOnNavigate ? undefined : closeOnNavigation(creating);
  const open = async () => {
    const modal = await creating;
    const dismissed = waitForDismissCompleted ? modal.onDidDismiss<T>() : modal.onWillDismiss<T>();
    if (!shown) await modal.present();
    return { dismissed };
  };
  try {
    const { dismissed } = await whileComing(open());
    return (await dismissed).data;
  } finally {
    navigations?.unsubscribe();
    if (!shown) displayedModals.delete(component);
  }
}

/** Opens a modal as a panel at the side of the screen. */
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

/** Asks for a password, and checks it. Rejects when the user cancels, or when the check fails with an error. */
export async function promptPassword(params: CorePasswordModalParams = {}): Promise<CorePasswordModalResponse> {
  const { CorePasswordModalComponent } = await import('@/core/components/password-modal/password-modal');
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
export async function viewImage(
  image: string,
  title?: string | null,
  component?: string,
  componentId?: string | number,
): Promise<void> {
  if (!image) return;
  const { CoreViewerImageComponent } = await import('@/core/features/viewer/components/components.module');
  await CoreDomUtils.openModal({
    component: CoreViewerImageComponent,
    componentProps: { title, image, component, componentId },
    cssClass: 'core-modal-transparent',
    // the image viewer has no title in the page
    htmlAttributes: { 'aria-label': title || Translate.instant('core.imageviewer') },
  });
}

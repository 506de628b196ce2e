import { ApplicationRef, createComponent, inject, Injectable, type Type } from '@angular/core';
import type { CoreModalComponent } from '@/core/classes/modal-component';
import { CoreSheetModalComponent } from '@/core/components/sheet-modal/sheet-modal';
import { makeSingletonProxy } from '@/core/singletons';

const OVERLAYS = 'ion-action-sheet, ion-alert, ion-loading, ion-modal, ion-picker, ion-popover, ion-toast';
const MAIN_OUTLET = 'ion-router-outlet, ion-nav, #ion-view-container-root';

/** Opens sheets at the bottom of the screen. */
@Injectable({ providedIn: 'root' })
export class CoreModalsService {
  private readonly application = inject(ApplicationRef);

  /** The highest z-index of an open dialog. */
  getTopOverlayIndex(): number {
    const overlays = document.querySelectorAll<HTMLElement>(OVERLAYS);
    return Math.max(0, ...Array.from(overlays, ({ style }) => parseInt(style.zIndex, 10) % 10000 || 0));
  }

  /** Shows a component in a sheet. Answers the result of the component, or rejects with its error. */
  async openSheet<T>(component: Type<CoreModalComponent<T>>): Promise<T> {
    const host = document.querySelector('ion-app') ?? document.body;
    const outlet = host.querySelector(MAIN_OUTLET);
    const sheet = createComponent(CoreSheetModalComponent, { environmentInjector: this.application.injector });
    sheet.setInput('component', component);
    this.application.attachView(sheet.hostView);
    host.append(sheet.location.nativeElement as HTMLElement);

    const close = async (): Promise<void> => {
      await sheet.instance.hide();
      sheet.destroy();
      outlet?.removeAttribute('aria-hidden');
    };

    try {
      const { result } = await sheet.instance.show();
      outlet?.setAttribute('aria-hidden', 'true');
      // not awaited, so that the caller gets the result before the sheet has closed
      result.then(close, close);
      return result as Promise<T>;
    } catch (error) {
      await close();
      throw error;
    }
  }
}

export const CoreModals = makeSingletonProxy(CoreModalsService);

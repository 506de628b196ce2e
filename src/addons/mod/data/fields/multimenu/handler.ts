/*
 * Handles multimenu fields with the inherited rules of the check boxes and only swaps the identity
 * and the component.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModDataFieldCheckboxHandlerService } from '../checkbox/handler';

/** A field in which several options can be selected. Works like check boxes. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldMultimenuHandlerService extends AddonModDataFieldCheckboxHandlerService {
  /**
   * Without these two overrides, the service would carry the name and the type of the check boxes.
   */
  override name = 'AddonModDataFieldMultimenuHandler';
  override type = 'multimenu';

  override async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/multimenu')).AddonModDataFieldMultimenuComponent;
  }
}

export const AddonModDataFieldMultimenuHandler = makeSingletonProxy(AddonModDataFieldMultimenuHandlerService);

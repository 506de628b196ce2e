/*
 * Handles numerical questions just as calculated ones, under a name and type of their own, so a
 * change in the calculated handler applies here too.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQtypeCalculatedHandlerService } from '../calculated/handler';

/** A number, perhaps with a unit. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeNumericalHandlerService extends AddonQtypeCalculatedHandlerService {
  override name = 'AddonQtypeNumerical';
  override type = 'qtype_numerical';
}

export const AddonQtypeNumericalHandler = makeSingletonProxy(AddonQtypeNumericalHandlerService);

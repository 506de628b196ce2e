import { CoreError } from '@/core/classes/errors/error';
import { Translate } from '@/core/singletons';

/** A package can't be read, or lacks something that it needs. Trying again helps once somebody has put it right. */
export class CoreH5PDamagedError extends CoreError {
  constructor(message: string = Translate.instant('core.h5p.damaged')) {
    super(message);
  }
}

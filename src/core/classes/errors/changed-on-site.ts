import { Translate } from '@/core/singletons';
import { CoreWSError } from './ws-error';

/**
 * An error that counts as a refusal by the site, so that an offline change is dropped: the site has something newer.
 *
 * @param reasons Keys of the texts that tell the user why.
 */
export const changedOnSite = (...reasons: string[]): CoreWSError =>
  new CoreWSError({
    errorcode: 'changedonsite',
    message: reasons.map((reason) => Translate.instant(reason)).join(' '),
  });

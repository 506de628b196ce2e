import { CoreUrlUtils } from '@/core/services/url-utils';
import { FILE_PATH, TOKEN_FILE_PATH } from '@/protocol';

/** The address of a package as the site's own H5P pages expect it. */
export function treatH5PUrl(url: string, siteUrl: string): string {
  return CoreUrlUtils.removeUrlParams(
    url.startsWith(siteUrl + TOKEN_FILE_PATH) ? url.replace(TOKEN_FILE_PATH, FILE_PATH) : url,
  );
}

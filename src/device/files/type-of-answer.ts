import { TransferError, TransferErrorCode } from './errors';

/** Names of files that can be no page and no record, whatever a server says. */
const OTHER_FILE = /\.(?:pdf|docx?|pptx?|xlsx?|od[tspg]|epub|zip|h5p|jpe?g|png|gif|webp|svg|mp[34]|m4[av]|og[gav]|wav|webm|mov)$/i;

/**
 * The mime type of a file that a server sends, without parameters.
 *
 * Fails when something else comes in its place with the best of codes: the log-in page of a hotel's network, or the site's word that the
 * user has to log in again. It would pass for the file until somebody opens it offline.
 */
export function typeOfAnswer(url: string, { headers, status }: Response): string {
  const type = headers.get('Content-Type')?.split(';')[0].trim().toLowerCase() ?? '';
  const isPage = type === 'text/html';
  if (!isPage && type !== 'application/json') return type;

  const { pathname, searchParams } = new URL(url, location.href);
  if (!OTHER_FILE.test(searchParams.get('file') ?? pathname)) return type;
  if (isPage) throw new TransferError(TransferErrorCode.CONNECTION, url, 'A page came in place of the file.', type);
  throw new TransferError(TransferErrorCode.FILE, url, 'The server refused the transfer.', type, status);
}

import { TransferError, TransferErrorCode } from './errors';

/**
 * Extensions of files that are never HTML or JSON. If the server sends one of these types for such a file, it is an
 * error message.
 */
const OTHER_FILE =
  /\.(?:pdf|docx?|pptx?|xlsx?|od[tspg]|epub|zip|h5p|jpe?g|png|gif|webp|svg|mp[34]|m4[av]|og[gav]|wav|webm|mov)$/i;

/**
 * The MIME type of a file that a server sends, without parameters.
 *
 * Fails if the answer is not the file but a page or an error message with the status 200. That happens when a public
 * network shows its login page, or when the site wants the user to log in again. Otherwise the page would be stored as
 * the file, and the user would only notice when opening it offline.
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

import { HttpErrorResponse } from '@angular/common/http';
import { CoreAjaxError } from '@/core/classes/errors/ajax-error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreSiteError } from '@/core/classes/errors/site-error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreNetwork } from '@/core/services/network';
import { Translate } from '@/core/singletons';
import { INVALID_RESPONSE_CODE, isSiteErrorAnswer } from '@/protocol';
import { escapeHTML } from '../text-utils/html';
import type { CoreWSPreSets } from './types';

type Expectations = Pick<CoreWSPreSets, 'siteUrl' | 'typeExpected' | 'responseExpected' | 'membersExpected'>;

/**
 * Parses the answer of a site. Answers nothing when it is empty.
 *
 * @throws CoreWSError When the site has refused the call.
 * @throws CoreSiteError When the text doesn't come from the site. Then it isn't known whether the call has arrived.
 */
function parseAnswer(method: string, text: string, siteUrl: string): unknown {
  if (!text) return undefined;
  let answer: unknown;
  try {
    answer = JSON.parse(text);
  } catch {
    throw invalidResponseError(method, siteUrl);
  }
  if (isSiteErrorAnswer(answer)) throw new CoreWSError(answer);
  return answer;
}

/** Reads the answer to a call that says how it must look. */
export function readAnswer<T>(
  method: string,
  text: string,
  { siteUrl, typeExpected, responseExpected, membersExpected = {} }: Expectations,
): T {
  const answer = parseAnswer(method, text, siteUrl);
  if (responseExpected === false && !answer) return {} as T;
  if (responseExpected !== false && !isOfType(answer, typeExpected)) throw invalidResponseError(method, siteUrl);
  if (
    isForeign(answer, responseExpected) ||
    !Object.entries(membersExpected).every(([name, type]) => hasMember(answer, name, type))
  ) {
    throw invalidResponseError(method, siteUrl);
  }
  return withoutNulls(answer, text) as T;
}

/** The error for a call that could not be sent. */
export function callError(error: unknown, siteUrl: string): Error {
  const refusal = refusalIn(error) ?? tooLargeError(error, Translate.instant('core.settings.refusedwork'));
  if (refusal) return refusal;
  if (!CoreNetwork.isOnline()) return new CoreNetworkError();
  return new CoreWSError({ message: siteUnavailable(siteUrl), debuginfo: (error as Partial<Error>).message });
}

/**
 * The error for what was larger than the site's server takes. It would refuse that each time, so nothing must wait for it.
 * Answers nothing for other errors.
 */
export const tooLargeError = (error: unknown, message: string): CoreWSError | undefined =>
  (error as { status?: number }).status === 413 ? new CoreWSError({ message, errorcode: 'toolarge' }) : undefined;

/** The error for a failed call without a token. It only has a code if the site has sent one. */
export function ajaxError(error: unknown): Error {
  if (error instanceof CoreWSError || error instanceof CoreNetworkError) return error;
  const details = error instanceof CoreSiteError ? error.errorDetails : (error as Partial<Error>).message;
  return refusalIn(error) ?? new CoreAjaxError(Translate.instant('core.serverconnection', { details }));
}

/** @param method The function whose answer could not be used. */
export function invalidResponseError(
  method: string,
  siteUrl: string,
  supportConfig?: CoreSiteError['supportConfig'],
): CoreSiteError {
  return new CoreSiteError({
    message: siteUnavailable(siteUrl),
    errorcode: INVALID_RESPONSE_CODE,
    errorDetails: Translate.instant('core.errorinvalidresponse', { method }),
    supportConfig,
  });
}

/** The error that the site has sent. Responses with an HTTP error may have one. */
function refusalIn(error: unknown): CoreWSError | undefined {
  if (!(error instanceof HttpErrorResponse) || typeof error.error !== 'string') return undefined;
  try {
    const answer: unknown = JSON.parse(error.error);
    return isSiteErrorAnswer(answer) ? new CoreWSError(answer) : undefined;
  } catch {
    // the text is an HTML page of the server, or of something between it and the app
    return undefined;
  }
}

function siteUnavailable(site: string): string {
  return Translate.instant('core.siteunavailablehelp', { site: escapeHTML(site) });
}

/**
 * Whether an answer comes from something between the app and the site. Firewalls may answer `{"error":"blocked"}`, `{}`
 * or `[]` as if there was no error. Sites write `[]` where there is nothing, but not from functions without an answer.
 */
function isForeign(answer: unknown, responseExpected?: boolean): boolean {
  if (typeof answer !== 'object' || answer === null) return false;
  const names = Object.keys(answer);
  if (names.length) return names.length === 1 && names[0] === 'error';
  return responseExpected === false || !Array.isArray(answer);
}

/** Whether an answer has this member with this type. Some firewalls answer `{"status":"blocked"}`. */
function hasMember(answer: unknown, name: string, type: string): boolean {
  if (typeof answer !== 'object' || answer === null || !(name in answer)) return false;
  return type === 'any' || typeof (answer as Record<string, unknown>)[name] === type;
}

function isOfType(answer: unknown, type: CoreWSPreSets['typeExpected']): boolean {
  if (type === 'any') return answer !== undefined;
  if (type === 'jsonstring') return typeof answer === 'string';
  if (type && type !== 'record') return typeof answer === type;
  return typeof answer === 'object' && answer !== null && !(type && Array.isArray(answer));
}

/**
 * What a site lacks is missing in its answers, or `null`. Here it is missing in both cases, as `{ files = [] }` expects.
 *
 * @param text The answer as it came.
 */
export function withoutNulls<T>(answer: T, text: string): T {
  if (text.includes(':null')) deleteNulls(answer);
  return answer;
}

function deleteNulls(part: unknown): void {
  if (typeof part !== 'object' || part === null) return;
  for (const [name, value] of Object.entries(part)) {
    if (value !== null) deleteNulls(value);
    else if (!Array.isArray(part)) delete (part as Record<string, unknown>)[name];
  }
}

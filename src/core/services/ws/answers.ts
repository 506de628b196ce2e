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
 * What the text of a response says; nothing when it is empty.
 *
 * @throws CoreWSError When the site refused the call.
 * @throws CoreSiteError When no site wrote it, so that nobody knows what became of the call.
 */
export function parseAnswer(method: string, text: string, siteUrl: string): unknown {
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

/** As `parseAnswer`, for a call that has told what it expects. */
export function readAnswer<T>(
  method: string, text: string, { siteUrl, typeExpected, responseExpected, membersExpected = {} }: Expectations,
): T {
  const answer = parseAnswer(method, text, siteUrl);
  if (responseExpected === false && !answer) return {} as T;
  if (responseExpected !== false && !isOfType(answer, typeExpected)) throw invalidResponseError(method, siteUrl);
  if (isForeign(answer, responseExpected) || !Object.entries(membersExpected).every(([name, type]) => hasMember(answer, name, type))) {
    throw invalidResponseError(method, siteUrl);
  }
  return answer as T;
}

/** Why a request of a call failed. */
export function callError(error: unknown, siteUrl: string): Error {
  const refusal = refusalIn(error);
  if (refusal) return refusal;
  if (!CoreNetwork.isOnline()) return new CoreNetworkError();
  return new CoreWSError({ message: siteUnavailable(siteUrl), debuginfo: (error as Partial<Error>).message });
}

/** Why a call without a token failed: with a code only if the site gave one. */
export function ajaxError(error: unknown): Error {
  if (error instanceof CoreWSError || error instanceof CoreNetworkError) return error;
  const details = error instanceof CoreSiteError ? error.errorDetails : (error as Partial<Error>).message;
  return refusalIn(error) ?? new CoreAjaxError(Translate.instant('core.serverconnection', { details }));
}

/** @param method The function that got no sensible answer. */
export function invalidResponseError(method: string, siteUrl: string, supportConfig?: CoreSiteError['supportConfig']): CoreSiteError {
  return new CoreSiteError({
    message: siteUnavailable(siteUrl),
    errorcode: INVALID_RESPONSE_CODE,
    errorDetails: Translate.instant('core.errorinvalidresponse', { method }),
    supportConfig,
  });
}

/** The site's own error, when a response with an HTTP error carries one. */
function refusalIn(error: unknown): CoreWSError | undefined {
  if (!(error instanceof HttpErrorResponse) || typeof error.error !== 'string') return undefined;
  try {
    const answer: unknown = JSON.parse(error.error);
    return isSiteErrorAnswer(answer) ? new CoreWSError(answer) : undefined;
  } catch {
    return undefined; // a page of the server, or of something before it
  }
}

function siteUnavailable(site: string): string {
  return Translate.instant('core.siteunavailablehelp', { site: escapeHTML(site) });
}

/**
 * Whether JSON comes from something between the app and the site. A firewall answers `{"error":"blocked"}`, `{}` or `[]` with the best
 * of codes, and a function that answers nothing doesn't answer these.
 */
function isForeign(answer: unknown, responseExpected?: boolean): boolean {
  if (typeof answer !== 'object' || answer === null) return false;
  const names = Object.keys(answer);
  return names.length ? names.length === 1 && names[0] === 'error' : responseExpected === false;
}

/** Others say `{"status":"blocked"}`. */
function hasMember(answer: unknown, name: string, type: string): boolean {
  if (typeof answer !== 'object' || answer === null || !(name in answer)) return false;
  return type === 'any' || typeof (answer as Record<string, unknown>)[name] === type;
}

function isOfType(answer: unknown, type: CoreWSPreSets['typeExpected']): boolean {
  if (type === 'any') return answer !== undefined;
  if (type === 'jsonstring') return typeof answer === 'string';
  if (type) return typeof answer === type;
  return typeof answer === 'object' && answer !== null;
}

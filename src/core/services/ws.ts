import { HttpClient, type HttpResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreConstants } from '@/core/constants';
import type { CoreFileProgress } from '@/core/services/file';
import { CoreNetwork } from '@/core/services/network';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { FILE_STORE, localUrls } from '@/device';
import {
  CALL_PATH,
  INVALID_RESPONSE_CODE,
  NO_SESSION_FIELD,
  OPEN_PATH,
  TOKEN_FIELD,
  type UploadedFile,
} from '@/protocol';
import { ajaxError, callError, readAnswer } from './ws/answers';
import { CoreInterceptor } from './ws/interceptor';
import { callInPortions, needsPortions } from './ws/portions';
import { SYNC_POST } from './ws/sync-post';
import { downloadFile, uploadFile } from './ws/transfers';
import type {
  CoreStatusWithWarningsWSResponse,
  CoreWSAjaxPreSets,
  CoreWSDownloadedFile,
  CoreWSFileUploadOptions,
  CoreWSPreSets,
  CoreWSTextParams,
} from './ws/types';
import { convertValuesToString } from './ws/values';

export type * from './ws/types';

type Account = Pick<CoreWSPreSets, 'siteUrl' | 'wsToken'>;

/**
 * Sends all requests to sites.
 *
 * When the site refuses a request, the error has the site's `errorcode` and `exception`. An error without them means
 * that there was no answer. Then whoever has sent a change must keep it.
 */
@Injectable({ providedIn: 'root' })
export class CoreWSProvider {
  private readonly http = inject(HttpClient);
  private readonly files = inject(FILE_STORE);
  private readonly syncPost = inject(SYNC_POST);

  /** Calls a function with the user's token. */
  async call<T = unknown>(method: string, params: CoreWSTextParams, preSets: CoreWSPreSets): Promise<T> {
    const cleaned = preSets.cleanUnicode ? this.convertValuesToString(params, true) : params;
    if (!cleaned) throw new CoreError(Translate.instant('core.unicodenotsupportedcleanerror'));

    const send = async (portion: CoreWSTextParams): Promise<T> => {
      if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
      const address = siteAddress(preSets.siteUrl, CALL_PATH, method);
      const asked = Date.now();
      const { headers, body } = await this.postForResponse(address, withToken(portion, preSets)).catch(
        (error: unknown) => {
          throw callError(error, preSets.siteUrl);
        },
      );
      const answer = readAnswer<T>(method, body ?? '', preSets);
      CoreSiteClock.learn(preSets.siteUrl, headers.get('Date'), asked);
      return answer;
    };
    return needsPortions(cleaned, preSets.splitRequest)
      ? callInPortions(cleaned, preSets.splitRequest, send)
      : send(cleaned);
  }

  /** As `call`, but blocks the app until the answer has come. Only for callers that can't wait for a promise. */
  syncCall<T = unknown>(method: string, params: object, preSets: Account): T {
    const fields = this.convertValuesToString(params)!;
    let text: string;
    try {
      text = this.syncPost(
        siteAddress(preSets.siteUrl, CALL_PATH, method),
        CoreInterceptor.serialize(withToken(fields, preSets)),
      );
    } catch (error) {
      throw callError(error, preSets.siteUrl);
    }
    return readAnswer<T>(method, text, preSets);
  }

  /** Calls a function that needs no login. */
  async callAjax<T = unknown>(
    method: string,
    params: object,
    { siteUrl, noLogin, useGet, membersExpected }: CoreWSAjaxPreSets,
  ): Promise<T> {
    const address = siteAddress(siteUrl, OPEN_PATH, method);
    const fields = { ...this.convertValuesToString(params), ...(noLogin ? { [NO_SESSION_FIELD]: '1' } : {}) };
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
    try {
      const text = await (useGet
        ? this.get(`${address}?${CoreInterceptor.serialize(fields)}`)
        : this.post(address, fields));
      return readAnswer<T>(method, text, { siteUrl, typeExpected: 'any', membersExpected });
    } catch (error) {
      throw ajaxError(error);
    }
  }

  /** Uploads a file of the device. */
  uploadFile(
    fileUrl: string,
    options: CoreWSFileUploadOptions,
    preSets: Account,
    onProgress?: CoreFileProgress,
    abort?: AbortSignal,
  ): Promise<UploadedFile> {
    return uploadFile(this.files, fileUrl, options, preSets, onProgress, abort);
  }

  /** @param addExtension Whether to add an extension that fits the type of the file. */
  downloadFile(
    url: string,
    path: string,
    addExtension = false,
    onProgress?: CoreFileProgress,
    abort?: AbortSignal,
  ): Promise<CoreWSDownloadedFile> {
    return downloadFile(this.files, url, path, addExtension, onProgress, abort);
  }

  /** In bytes; -1 when it isn't known. */
  async getRemoteFileSize(url: string): Promise<number> {
    try {
      const { headers } = await this.head(url);
      return Number(headers.get('Content-Length') ?? -1);
    } catch {
      // the download of the file shows the error
      return -1;
    }
  }

  async urlWorks(url: string): Promise<boolean> {
    try {
      return (await this.head(url)).ok;
    } catch {
      return false;
    }
  }

  /** The content of a file of a site or of the device. */
  async getText(url: string): Promise<string> {
    const path = localUrls.toPath(url);
    return path === undefined ? this.get(url) : (await this.files.read(path)).text();
  }

  /**
   * Throws an error when the site says that it has not done what was requested. An answer without a status counts as no
   * answer.
   */
  throwOnFailedStatus(result: CoreStatusWithWarningsWSResponse, message: string): void {
    if (result.status) return;
    if (result.status === undefined) throw new CoreWSError({ message, errorcode: INVALID_RESPONSE_CODE });
    throw new CoreWSError({ message, errorcode: result.warnings?.[0]?.warningcode ?? 'failedstatus' });
  }

  /** The longest time for an answer, in milliseconds. */
  getRequestTimeout(): number {
    return CoreNetwork.isNetworkAccessLimited() ? CoreConstants.WS_TIMEOUT * 2 : CoreConstants.WS_TIMEOUT;
  }

  /** See `ws/values`. */
  convertValuesToString(data: object, cleanUnicode = false): CoreWSTextParams | undefined {
    return convertValuesToString(data, cleanUnicode);
  }

  private get(url: string): Promise<string> {
    return firstValueFrom(this.http.get(url, { responseType: 'text', timeout: this.getRequestTimeout() }));
  }

  private async post(url: string, fields: CoreWSTextParams): Promise<string> {
    return (await this.postForResponse(url, fields)).body ?? '';
  }

  private postForResponse(url: string, fields: CoreWSTextParams): Promise<HttpResponse<string>> {
    return firstValueFrom(
      this.http.post(url, fields, { observe: 'response', responseType: 'text', timeout: this.getRequestTimeout() }),
    );
  }

  private head(url: string) {
    return firstValueFrom(
      this.http.head(url, { observe: 'response', responseType: 'text', timeout: this.getRequestTimeout() }),
    );
  }
}

const siteAddress = (siteUrl: string, path: string, method: string): string =>
  CorePath.concatenatePaths(siteUrl, `${path}/${encodeURIComponent(method)}`);
const withToken = (fields: CoreWSTextParams, { wsToken }: Account): CoreWSTextParams => ({
  ...fields,
  [TOKEN_FIELD]: wsToken,
});

export const CoreWS = makeSingletonProxy(CoreWSProvider);

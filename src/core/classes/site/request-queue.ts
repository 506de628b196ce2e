import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreConstants } from '@/core/constants';
import { CoreUserAuthenticatedSupportConfig } from '@/core/classes/support/authenticated-support-config';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreWS, type CoreWSPreSets, type CoreWSTextParams } from '@/core/services/ws';
import { invalidResponseError, withoutNulls } from '@/core/services/ws/answers';
import { needsPortions } from '@/core/services/ws/portions';
import { CoreLogger } from '@/core/singletons/logger';
import {
  BATCH_FUNCTION,
  type BatchAnswer,
  type BatchRequest,
  type BatchResponse,
  FILE_URL_SETTING,
  FILTER_SETTING,
  LANGUAGE_SETTING,
  SETTING_PREFIX,
  type SiteErrorAnswer,
} from '@/protocol';
import type { CoreSiteCache } from './cache';
import { isRefusal } from './failures';
import type { CoreSite } from './site';
import type { CoreSiteWSPreSets } from './types';

/** A call that waits to be sent together with others. */
export interface CoreSiteRequestQueueItem {
  cacheId: string;
  method: string;
  data: CoreWSTextParams;
  wsPreSets: CoreWSPreSets;
  isWrite?: boolean;
  deferred: CorePromisedValue;
}

/** This function is answered by a plugin of the site, which may take a while. */
const PLUGIN_FUNCTION = 'tool_mobile_get_content';

/** Collects the calls that are made within a short time, and sends them to the site in one request. */
export class CoreSiteRequestQueue {
  private readonly logger = CoreLogger.getInstance('CoreSite');
  private items: CoreSiteRequestQueueItem[] = [];
  private timeout?: number;
  /** Whether the site has refused a batch as a whole. Changes are sent by themselves then, so that they arrive. */
  private refusesBatches = false;
  /**
   * Calls of batches that got no answer. The site may be unable to answer one of them, which must not hold up the others.
   * So they are sent by themselves from then on, until they are answered.
   */
  private readonly unanswered = new Set<string>();

  constructor(
    private readonly site: CoreSite,
    private readonly cache: CoreSiteCache,
  ) {}

  /** Sends a call, or adds it to the queue. Equal calls that wait in the queue get the same object as their answer. */
  async callOrEnqueue<T>(
    method: string,
    data: CoreWSTextParams,
    preSets: CoreSiteWSPreSets,
    wsPreSets: CoreWSPreSets,
  ): Promise<T> {
    const { isWrite } = preSets;
    const isAlone =
      preSets.skipQueue ||
      !this.site.wsAvailable(BATCH_FUNCTION) ||
      (isWrite && this.refusesBatches) ||
      // A long list that is read in portions takes several calls. The function for batches can't do that.
      needsPortions(data, wsPreSets.splitRequest);
    if (isAlone) return CoreWS.call<T>(method, data, wsPreSets);

    const cacheId = this.cache.getCacheId(method, data);
    if (this.unanswered.has(cacheId)) {
      const answer = await CoreWS.call<T>(method, data, wsPreSets);
      this.unanswered.delete(cacheId);
      return answer;
    }
    const pending = preSets.reusePending ? this.items.find((item) => item.cacheId === cacheId) : undefined;
    const answer =
      pending?.deferred ??
      this.enqueue({ cacheId, method, data, wsPreSets, isWrite, deferred: new CorePromisedValue() });
    return answer as Promise<T>;
  }

  private enqueue(item: CoreSiteRequestQueueItem): Promise<unknown> {
    this.items.push(item);
    if (this.items.length >= CoreConstants.CONFIG.wsrequestqueuelimit) void this.process();
    else this.timeout ??= window.setTimeout(() => void this.process(), CoreConstants.CONFIG.wsrequestqueuedelay);

    return item.deferred;
  }

  /**
   * Sends the calls in the queue, and ends when each of them has its answer. Calls that are answered by plugins are
   * sent by themselves, so that the others don't wait for them.
   */
  private async process(): Promise<void> {
    window.clearTimeout(this.timeout);
    this.timeout = undefined;
    const items = this.items;
    this.items = [];
    this.logger.debug(`Processing ${items.length} queued WS requests`);

    const isForPlugin = ({ method }: CoreSiteRequestQueueItem): boolean => method === PLUGIN_FUNCTION;
    const batches = [items.filter((item) => !isForPlugin(item)), items.filter(isForPlugin)];
    await Promise.all(batches.filter(({ length }) => length).map((batch) => this.send(batch)));
  }

  private async send(items: CoreSiteRequestQueueItem[]): Promise<void> {
    if (items.length === 1 && !this.forcesBatch()) return this.sendAlone(items[0]);

    let responses: BatchResponse[];
    try {
      responses = await this.callBatch(items);
    } catch (error) {
      if (!CoreUtils.isWebServiceError(error)) {
        return items.forEach(({ cacheId, deferred }) => {
          this.unanswered.add(cacheId);
          deferred.reject(error);
        });
      }
      // When the site refuses the batch as a whole, that doesn't tell anything about its calls. What only reads is sent
      // again, by itself. The site may have made some of the changes, so they count as sent without an answer.
      this.refusesBatches = true;
      const [writes, reads] = [items.filter(({ isWrite }) => isWrite), items.filter(({ isWrite }) => !isWrite)];
      writes.forEach(({ deferred }) => deferred.reject(this.invalidResponse(BATCH_FUNCTION)));
      await Promise.all(reads.map((item) => this.sendAlone(item)));
      return;
    }
    items.forEach((item, index) => this.settle(item, responses[index]));
  }

  private async sendAlone({ method, data, wsPreSets, deferred }: CoreSiteRequestQueueItem): Promise<void> {
    try {
      deferred.resolve(await CoreWS.call(method, data, wsPreSets));
    } catch (error) {
      deferred.reject(error);
    }
  }

  private forcesBatch(): boolean {
    return (this.site.constructor as typeof CoreSite).REQUEST_QUEUE_FORCE_WS;
  }

  private async callBatch(items: CoreSiteRequestQueueItem[]): Promise<BatchResponse[]> {
    const language = items.reduce<CoreWSTextParams[string] | undefined>(
      (last, { data }) => data[LANGUAGE_SETTING] ?? last,
      undefined,
    );
    const params = CoreWS.convertValuesToString({ requests: items.map(toBatchRequest), [LANGUAGE_SETTING]: language })!;
    const wsPreSets: CoreWSPreSets = {
      siteUrl: this.site.getURL(),
      wsToken: this.site.token ?? '',
      responseExpected: false,
    };
    const { responses } = await CoreWS.call<Partial<BatchAnswer>>(BATCH_FUNCTION, params, wsPreSets);
    // without any answer, the same calls would be sent again for ever
    if (!responses?.length) throw this.invalidResponse(BATCH_FUNCTION);

    return responses;
  }

  private settle(item: CoreSiteRequestQueueItem, response?: BatchResponse): void {
    if (!response) return void this.enqueue(item);

    const text = response.error ? (response.exception ?? '') : response.data || '{}';
    const parsed = CoreTextUtils.parseJSON<unknown>(text, undefined);
    if (parsed === undefined || (response.error && !isRefusal(parsed)))
      return item.deferred.reject(this.invalidResponse(item.method));
    if (response.error) return item.deferred.reject(new CoreWSError(parsed as SiteErrorAnswer));

    const isEmpty = parsed === null || parsed === '';
    item.deferred.resolve(isEmpty && item.wsPreSets.responseExpected === false ? {} : withoutNulls(parsed, text));
  }

  private invalidResponse(method: string): Error {
    return invalidResponseError(method, this.site.getURL(), new CoreUserAuthenticatedSupportConfig(this.site));
  }
}

/** The settings of a call are sent beside its parameters. The language is set once for the whole batch. */
function toBatchRequest({ method, data }: CoreSiteRequestQueueItem): BatchRequest {
  const request: BatchRequest = { function: method, arguments: '' };
  const params: CoreWSTextParams = {};
  for (const [name, value] of Object.entries(data)) {
    if (!name.startsWith(SETTING_PREFIX)) params[name] = value;
    else if (name !== LANGUAGE_SETTING) request[name.slice('kestrows'.length)] = settingOf(name, String(value));
  }
  request.arguments = JSON.stringify(params);

  return request;
}

function settingOf(name: string, value: string): string {
  if (name !== FILTER_SETTING && name !== FILE_URL_SETTING) return value;
  return value === 'true' ? '1' : '0';
}

import { Injectable } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { type CoreRefusedWorkRecord, REFUSED_WORK_TABLE_NAME } from './sync/schema';

/** Keeps what people wrote offline and a site has refused: until they delete it, for there is no other copy. */
@Injectable({ providedIn: 'root' })
export class CoreRefusedWorkProvider {
  /**
   * To be called before the work is deleted where it waits.
   *
   * @param warning Names what was refused, and tells why.
   * @param texts What the user has written, as text or HTML. What is no text is left out.
   */
  async keep(warning: string, texts: readonly unknown[], siteId?: string): Promise<void> {
    const text = texts.filter((part) => typeof part === 'string').map(toPlainText).filter((part) => !!part).join('\n\n');
    const db = await CoreSites.getSiteDb(siteId);
    await db.insertRecord<CoreRefusedWorkRecord>(REFUSED_WORK_TABLE_NAME, { warning, text, time: Date.now() });
  }

  /** The newest first. */
  async getAll(siteId?: string): Promise<CoreRefusedWorkRecord[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(REFUSED_WORK_TABLE_NAME, undefined, 'time DESC');
  }

  async delete({ warning, text }: CoreRefusedWorkRecord, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(REFUSED_WORK_TABLE_NAME, { warning, text });
  }

  /** Shows what a sync has to say, and lets the user copy what he had written. */
  async showWarnings(warnings: readonly string[], siteId?: string): Promise<void> {
    if (!warnings.length) return;
    const refused = await CoreUtils.ignoreErrors(this.getAll(siteId), []);
    const texts = refused.filter(({ warning, text }) => text && warnings.includes(warning)).map(({ text }) => text);
    const copy = {
      text: Translate.instant('core.copytoclipboard'),
      handler: () => void CoreUtils.copyToClipboard(texts.join('\n\n')),
    };
    await CoreDomUtils.showAlertWithOptions({
      message: CoreTextUtils.buildMessage([
        ...warnings, ...texts.map((text) => CoreTextUtils.replaceNewLines(CoreTextUtils.escapeHTML(text), '<br>')),
      ]),
      buttons: [...texts.length ? [copy] : [], Translate.instant('core.ok')],
    });
  }
}

export const CoreRefusedWork = makeSingletonProxy(CoreRefusedWorkProvider);

/** A title such as "a < b" has no tags that could be taken out. */
const toPlainText = (text: string): string =>
  (CoreTextUtils.hasHTMLTags(text) ? CoreTextUtils.cleanTags(text) : CoreTextUtils.decodeHTML(text)).trim();

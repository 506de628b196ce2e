import { Injectable } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreTagFeedItem } from '../types';

/** Reads the lists of tagged items that the site sends as HTML. */
@Injectable({ providedIn: 'root' })
export class CoreTagHelperProvider {
  /** Entries without a title or a link are left out. */
  parseFeedContent(content: string): CoreTagFeedItem[] {
    const entries = CoreDomUtils.convertToElement(content).querySelectorAll('ul.tag_feed > li.media');
    return Array.from(entries, parseEntry).filter(({ heading, url }) => heading && url);
  }
}

export const CoreTagHelper = makeSingletonProxy(CoreTagHelperProvider);

function parseEntry(entry: Element): CoreTagFeedItem {
  const item: CoreTagFeedItem = { heading: '', url: '', details: [] };
  for (const block of entry.querySelectorAll('div.media-body > div')) {
    if (!block.classList.contains('media-heading')) {
      item.details.push(...linesOf(block));
      continue;
    }
    item.heading = (block.textContent ?? '').trim();
    item.url = block.querySelector('a')?.getAttribute('href') ?? item.url;
  }

  const image = entry.querySelector('div.itemimage img');
  const source = image?.getAttribute('src');
  if (image && source) item[image.classList.contains('userpicture') ? 'avatarUrl' : 'iconUrl'] = source;
  return item;
}

/** The text of an element, with an entry for each of its lines. */
function linesOf(block: Element): string[] {
  const lines = [''];
  for (const node of block.childNodes) {
    if (node instanceof Element && node.matches('br')) lines.push('');
    else if (node instanceof Text || node instanceof Element) lines[lines.length - 1] += node.textContent ?? '';
  }
  return lines.map((line) => line.trim()).filter((line) => line);
}

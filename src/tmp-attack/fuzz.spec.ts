import { it } from 'vitest';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFormatTextContent } from '@/core/directives/format-text/content';
import { useLoggedInSite } from '@/testing/demo-site';

const TAGS = 'svg math foreignObject mtext mi annotation-xml semantics style title noscript template table td select option form iframe object embed a img video source i ion-icon use image animate set textarea xmp noembed noframes mglyph malignmark desc script details p div b button input span font marquee area map picture track'.split(' ');
const ATTRS = ['onerror=attack()', 'onload=attack()', 'onclick=attack()', 'href="javascript:attack()"', 'xlink:href="javascript:attack()"', 'src="javascript:attack()"', 'src=x', 'href="data:text/html,<script>parent.attack()</script>"',
  'srcdoc="<script>parent.attack()</script>"', 'data="javascript:attack()"', 'class="fa fa-user"', 'id=x', 'name=attributes', 'name=parentNode', 'name=childNodes', 'encoding="text/html"', 'attributeName=href', 'to="javascript:attack()"', 'values="javascript:attack()"',
  'title="</style><img src=x onerror=attack()>"', 'alt="--><img src=x onerror=attack()>"', 'title="</title><img src=x onerror=attack()>"', 'title="]]><img src=x onerror=attack()>"', 'data-toggle=tooltip', 'data-html=true', 'is=x', 'target-src="javascript:attack()"', 'autofocus', 'onfocus=attack()', 'ontoggle=attack()', 'open'];
const TEXTS = ['x', '<!--', '-->', '<![CDATA[', ']]>', '&lt;img src=x onerror=attack()&gt;', '<img src=x onerror=attack()>', '</style>', '</title>', '</form>', '</math>', '</svg>', '</p>', '<br>', '</template>', '</noscript>'];
let seed = 7;
const rnd = (n: number): number => { seed = (seed * 1103515245 + 12345) % 2147483648; return Math.floor(seed / 2147483648 * n); };
const pick = <T>(list: T[]): T => list[rnd(list.length)];
function make(depth: number): string {
  let out = '';
  for (let i = rnd(3) + 1; i > 0; i--) {
    if (rnd(4) === 0 || depth === 0) { out += pick(TEXTS); continue; }
    const tag = pick(TAGS);
    out += `<${tag}${Array.from({ length: rnd(3) }, () => ' ' + pick(ATTRS)).join('')}>${make(depth - 1)}${rnd(5) ? `</${tag}>` : ''}`;
  }
  return out;
}

it('fuzz', async () => {
  const { site } = await useLoggedInSite();
  const hits = new Map<string, string>();
  let current = '';
  Object.assign(window, { attack: () => { if (hits.size < 20) hits.set(current, mode); } });
  let mode = '';
  const place = document.createElement('div');
  document.body.append(place);
  const touch = async (): Promise<void> => {
    for (const element of place.querySelectorAll<HTMLElement>('*')) {
      for (const name of ['focus', 'error', 'load', 'toggle']) element.dispatchEvent(new Event(name));
      if (!element.closest('form') && !element.matches('[href^="http"]')) element.dispatchEvent(new MouseEvent('click', { cancelable: true, bubbles: true }));
    }
  };
  const end = Date.now() + 5_000;
  let count = 0;
  while (Date.now() < end) {
    const batch = Array.from({ length: 20 }, () => make(5));
    for (const html of batch) {
      count++;
      current = html;
      for (mode of ['live', 'reparsed']) {
        try {
          const safe = CoreDomUtils.convertToElement(html);
          if (mode === 'live') { new CoreFormatTextContent(safe, { site, siteId: site.id, adaptImg: true, captureLinks: false, openLinksInApp: false, disabled: false } as never); place.replaceChildren(...safe.childNodes); }
          else { place.replaceChildren(); const span = document.createElement('span'); place.append(span); span.innerHTML = safe.innerHTML; }
        } catch (error) { if (count < 3) console.log(String(error)); }
        await touch();
        await new Promise((r) => setTimeout(r, 3));
      }
    }
  }
  console.log('FUZZ', count, JSON.stringify([...hits], null, 1));
}, 200_000);

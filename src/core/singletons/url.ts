import type { CoreSite } from '@/core/classes/site/site';
import { CoreText } from './text';

/** The parts of an address. Those that the address doesn't have are left out. */
export interface CoreUrlParts {
  protocol?: string;
  /** The part before "@": user name and password. */
  credentials?: string;
  /** Without the port. */
  domain?: string;
  port?: string;
  path?: string;
  /** Without "?". */
  query?: string;
  /** Without "#". */
  fragment?: string;
}

const PROTOCOL = /(?:([a-z][a-z\d+.-]*):)?/;
const HOST = /(?:([^/?#]*)@)?([^/?#:]*|\[[^\]]*\])(?::(\d*))?(?=[/?#]|$)/;
const URL_PATTERN = new RegExp(`^${PROTOCOL.source}(?://${HOST.source})?([^?#]*)(?:\\?([^#]*))?(?:#(.*))?$`, 'i');

/** "../" in a decoded path. Some servers ignore the rest of a folder's name after ";" or a null character. */
const PARENT = /[/\\]\.\.(?:[/\\;\0]|$)/;
/** More often than any server decodes a path. */
const MAX_DECODINGS = 5;

// Paths of pages of a site. If a user enters the address of such a page, the site's own address is the part before it.
const SITE_PAGES = [
  'my',
  'course',
  'mod',
  'login',
  'user',
  'admin',
  'blocks?',
  'blog',
  'badges',
  'calendar',
  'enrol',
  'grade',
  'message',
  'local',
  'search',
  'tag',
  'theme',
  'report',
  'webservice',
];
const PAGE_PATTERN = new RegExp(`/(?:(?:${SITE_PAGES.join('|')})(?:/.*)?|[^/]*\\.php(?:/.*)?)$`);

/** A page below a folder that no site has by itself, such as "2024/course/view.php". */
const PAGE_OF_INNER_SITE = new RegExp(`^(?!(?:${SITE_PAGES.join('|')})/)(?:[^/.?#]+/)+(?:course|mod|user)/`);

// Unlisted Vimeo videos have a key. It is either a part of the path or the parameter "h".
const VIMEO_KEY = /\/(?<key>[\da-f]+)|\?(?:[^#]*&)?h=(?<param>[\da-f]+)/;
const VIMEO_PATTERN = new RegExp(
  `^(?:https?:)?//(?:www\\.|player\\.)?vimeo\\.com/(?:video/)?(?<id>\\d+)(?:${VIMEO_KEY.source})?`,
  'i',
);

/** Helpers on addresses and their parts. */
export class CoreUrl {
  /**
   * Follows the "../" in an address. With them, an address that begins like those of a site can lead to another site on
   * the same server.
   *
   * @returns Nothing if only the server knows where the address leads.
   */
  static followParents(url: string): string | undefined {
    if (!URL.canParse(url)) return undefined;
    const { href, pathname } = new URL(url);
    return mayLeadToParent(pathname) ? undefined : href;
  }

  /**
   * Whether a site may send another file than the path of the address names, as the parameter "file" goes before it.
   * Sites ignore blanks in front of a parameter's name, and all that follows certain characters.
   */
  static mayNameOtherFile(url: string): boolean {
    return [...new URL(url).searchParams.keys()].some((name) => name === 'file' || !/^\w*$/.test(name));
  }

  /** Splits an address into its parts. Answers `undefined` if the text has neither a protocol nor a domain. */
  static parse(url: string): CoreUrlParts | undefined {
    const match = URL_PATTERN.exec(url.trim());
    if (!match || (!match[1] && !match[3])) return undefined;

    const [, protocol, credentials, domain, port, path, query, fragment] = match.map((part) => part || undefined);
    return { protocol: protocol?.toLowerCase(), credentials, domain, port, path, query, fragment };
  }

  /** Makes a relative address absolute. */
  static toAbsoluteURL(baseUrl: string, url: string): string {
    if (!URL.canParse(url, baseUrl) || URL.canParse(url)) return url;
    return new URL(url, baseUrl).href;
  }

  /**
   * The part of an address that follows the base address, without a slash at the start. Other addresses are answered
   * unchanged.
   */
  static toRelativeURL(baseUrl: string, url: string): string {
    const base = CoreText.removeEndingSlash(this.removeProtocol(baseUrl));
    const rest = this.removeProtocol(url);
    if (!rest.startsWith(base) || !/^([/?#]|$)/.test(rest.slice(base.length))) return url;
    return rest.slice(base.length).replace(/^\//, '');
  }

  /** Whether a page belongs to another site, which lies in a folder of the given one. Schools keep former years there. */
  static isOfInnerSite(siteUrl: string, url: string): boolean {
    const [site, page] = [siteUrl, url].map((address) => this.removeProtocol(address).replace(/^www\./i, ''));
    return PAGE_OF_INNER_SITE.test(this.toRelativeURL(site, page));
  }

  static sameDomainAndPath(urlA: string, urlB: string): boolean {
    const [a, b] = [urlA, urlB].map((url) => {
      const parts = this.parse(url.includes('://') ? url : `https://${url}`);
      return `${parts?.domain?.toLowerCase()}:${parts?.port ?? ''}${CoreText.removeEndingSlash(parts?.path)}`;
    });
    return a === b;
  }

  /** The part of an address that begins with "#". */
  static getUrlAnchor(url: string): string | undefined {
    return /#.*$/s.exec(url)?.[0];
  }

  static removeUrlAnchor(url: string): string {
    return url.replace(/#.*$/s, '');
  }

  static removeProtocol(url: string): string {
    return url.replace(/^[a-z][a-z\d+.-]*:\/\//i, '');
  }

  /** Whether a text can be the address of a site. */
  static isValidKestroUrl(text: string): boolean {
    const address = text.trim();
    const hasProtocol = /^https?:\/\//i.test(address);
    const url = hasProtocol ? address : `https://${address}`;
    if (/\s/.test(address) || !URL.canParse(url)) return false;
    // A single word could be the name of a server in a school's network. But it is more likely a typing error, so it is
    // only accepted with a protocol.
    return hasProtocol || /^localhost$|\.|^\[/.test(new URL(url).hostname);
  }

  /** Guesses the address of the site that a page belongs to. */
  static guessKestroDomain(text: string): string | undefined {
    const address = text.trim().replace(/[?#].*$/s, '');
    const parts = this.parse(address.includes('://') ? address : `https://${address}`);
    if (!parts?.domain) return undefined;

    const root = address.slice(0, address.length - (parts.path?.length ?? 0));
    const path = parts.path ?? '';
    return root + (PAGE_PATTERN.test(path) ? path.replace(PAGE_PATTERN, '') : '');
  }

  static isVimeoVideoUrl(url: string): boolean {
    return VIMEO_PATTERN.test(url);
  }

  /** The address of a Vimeo video in the player. It always has a "?", so that callers can add parameters with "&". */
  static getVimeoPlayerUrl: (url: string, site?: CoreSite) => string | undefined = (url) => {
    const { id, key, param } = VIMEO_PATTERN.exec(url)?.groups ?? {};
    const hash = key ?? param;
    return id && `https://player.vimeo.com/video/${id}?dnt=1${hash ? `&h=${hash}` : ''}`;
  };
}

/** Servers decode a path before they follow it, and some do so twice. */
function mayLeadToParent(path: string): boolean {
  for (let count = 0; count < MAX_DECODINGS; count++) {
    const decoded = path.replace(/%([\da-f]{2})/gi, (_, code: string) => String.fromCharCode(parseInt(code, 16)));
    if (PARENT.test(decoded)) return true;
    if (decoded === path) return false;
    path = decoded;
  }
  return true;
}

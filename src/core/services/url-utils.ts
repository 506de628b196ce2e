import { Injectable } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreUrl } from '@/core/singletons/url';
import { FILE_PATH, KEY_FILE_PATH, THEME_IMAGE_PATH, TOKEN_FILE_PATH } from '@/protocol';
import { escapeHTML } from './text-utils/html';
import { addEndingSlash } from './text-utils/texts';
import { youtubeEmbedUrl } from './url-utils/youtube';

const DOCS_URL = 'https://docs.kestro.example';
const KEY_PATTERN = new RegExp(`${KEY_FILE_PATH.replace('.', '\\.')}/[^/?#]*`);

/** Reads and changes addresses: their parameters, and addresses of a site's files. */
@Injectable({ providedIn: 'root' })
export class CoreUrlUtilsProvider {
  /** The decoded parameters of an address, by name. If it has a part after "#", that is in `urlHash`. */
  extractUrlParams(url: string): Record<string, string> {
    const params: Record<string, string> = {};
    const fragment = CoreUrl.getUrlAnchor(url);
    const query = /\?(.*)$/s.exec(CoreUrl.removeUrlAnchor(url))?.[1] ?? '';
    new URLSearchParams(query).forEach((value, name) => (params[name] = value));
    if (fragment && fragment.length > 1) params['urlHash'] = fragment.slice(1);
    return params;
  }

  /**
   * Adds parameters to an address, without those that have no value. The caller has to encode the values: this only
   * encodes characters that would end one.
   */
  addParamsToUrl(url: string, params?: object, anchor?: string): string {
    const [address] = url.split('#');
    const fragment = anchor ? `#${anchor}` : (CoreUrl.getUrlAnchor(url) ?? '');
    const query = Object.entries(params ?? {})
      .filter(([, value]) => value !== undefined && value !== null)
      .map(([name, value]) => `${name}=${String(value).replace(/[&#]/g, encodeURIComponent)}`)
      .join('&');
    if (!query) return address + fragment;

    const separator = !address.includes('?') ? '?' : /[?&]$/.test(address) ? '' : '&';
    return address + separator + query + fragment;
  }

  /** Removes the parameters, and everything after them. */
  removeUrlParams(url: string): string {
    return url.replace(/\?.*$/s, '');
  }

  removeProtocolAndWWW(url: string): string {
    return CoreUrl.removeProtocol(url).replace(/^www\./i, '');
  }

  addOrRemoveWWW(url: string): string {
    return /^([^:]+:\/\/)?www\./i.test(url) ? url.replace(/www\./i, '') : url.replace(/^([^:]+:\/\/)?/, '$1www.');
  }

  /** Adds a protocol to the address that somebody has typed, if it has none. */
  formatURL(url: string): string {
    const address = url.trim().replace(/\/$/, '');
    return this.getUrlProtocol(address)
      ? address.replace(/^https?:/i, (protocol) => protocol.toLowerCase())
      : `https://${address}`;
  }

  isHttpURL(url: string): boolean {
    return /^https?:\/\/./i.test(url);
  }

  isAbsoluteURL(url: string): boolean {
    return !!this.getUrlScheme(url);
  }

  /** The part before "://", in lower case. */
  getUrlProtocol(url: string): string | undefined {
    return /^\s*([a-z][a-z\d+.-]*):\/\//i.exec(url)?.[1].toLowerCase();
  }

  /** The part before the first ":", in lower case. It is read in the same way as in a browser. */
  getUrlScheme(url: string): string | undefined {
    // browsers ignore these characters, so "java\nscript:" also runs a script
    const address = url.replace(/^[\0-\x20]+|[\t\r\n]/g, '');
    return /^([a-z][a-z\d+.-]*):/i.exec(address)?.[1].toLowerCase();
  }

  /**
   * Whether an address that a site or a person has written can be opened: it leads to a page, a file or a message, and
   * doesn't run a script.
   */
  isFollowable(url: string): boolean {
    const scheme = this.getUrlScheme(url);
    return (
      !scheme ||
      ['http', 'https', 'mailto', 'tel', CoreConstants.CONFIG.customurlscheme].includes(scheme) ||
      this.isLocalFileUrl(url)
    );
  }

  /** Whether the address is one of a file on the device. */
  isLocalFileUrl(url: string): boolean {
    const parts = CoreUrl.parse(url);
    return (
      !!parts?.protocol &&
      this.isLocalFileUrlScheme(parts.protocol, parts.port ? `${parts.domain}:${parts.port}` : parts.domain)
    );
  }

  /** @param domain The host with the port. The port matters, as there may be a site on the same machine. */
  isLocalFileUrlScheme(scheme: string, domain = ''): boolean {
    return (
      ['file', 'cdvfile', CoreConstants.CONFIG.ioswebviewscheme].includes(scheme) ||
      `${scheme}://${domain}` === location.origin
    );
  }

  /** Whether the file can be downloaded. */
  isDownloadableUrl(url: string): boolean {
    return (
      this.isPluginFileUrl(url) ||
      this.isTokenPluginFileUrl(url) ||
      this.isThemeImageUrl(url) ||
      this.isGravatarUrl(url)
    );
  }

  /** Whether this is the address of a file on a site, for a browser session or for a token. */
  isPluginFileUrl(url?: string): boolean {
    return !!url?.includes(FILE_PATH);
  }

  /** Whether this is the address of a file on a site, with the user's access key. */
  isTokenPluginFileUrl(url?: string): boolean {
    return !!url?.includes(KEY_FILE_PATH);
  }

  /** Whether an image belongs to the theme of a site, or of the given one. */
  isThemeImageUrl(url?: string, siteUrl?: string): boolean {
    if (!url) return false;
    return siteUrl ? url.startsWith(siteUrl.replace(/\/$/, '') + THEME_IMAGE_PATH) : url.includes(THEME_IMAGE_PATH);
  }

  isGravatarUrl(url?: string): boolean {
    return /^(?:https?:)?\/\/(?:[\w-]+\.)?gravatar\.com\/avatar/i.test(url ?? '');
  }

  getLastFileWithoutParams(url: string): string {
    return this.removeUrlParams(CoreUrl.removeUrlAnchor(url)).split('/').pop() ?? '';
  }

  /** Changes the address of a site's file so that it opens without a browser session. */
  fixPluginfileURL(url: string, token: string, siteUrl: string, accessKey?: string): string {
    const plain = this.unfixPluginfileURL(url.replace(/&amp;/g, '&'), siteUrl);
    if (!this.isFileOfSite(plain, siteUrl)) return url;
    if (this.canUseTokenPluginFile(plain, siteUrl, accessKey))
      return plain.replace(FILE_PATH, `${KEY_FILE_PATH}/${accessKey}`);

    return this.addParamsToUrl(plain.replace(FILE_PATH, TOKEN_FILE_PATH), { token: token || undefined });
  }

  /** The address of a site's file without the token or access key. */
  unfixPluginfileURL(url: string, siteUrl?: string): string {
    const address = siteUrl ? this.toAddressOfSite(url, addEndingSlash(siteUrl)) : url;
    if (!address) return url;
    const plain = address.replace(KEY_PATTERN, FILE_PATH).replace(TOKEN_FILE_PATH, FILE_PATH);
    if (!plain.includes(FILE_PATH)) return url;
    return plain.replace(/([?&])(?:token=[^&#]*(?:&|(?=#|$)))+/g, '$1').replace(/[?&](?=#|$)/, '');
  }

  /** Whether a file can be opened with the user's access key. */
  canUseTokenPluginFile(url: string, siteUrl: string, accessKey?: string): boolean {
    // The key is inserted before the path of the file. That isn't possible when the path is a parameter.
    return !!accessKey && this.isFileOfSite(this.unfixPluginfileURL(url, siteUrl), siteUrl) && !/[?&]file=/.test(url);
  }

  /** The address of the platform's documentation for a release. */
  getDocsUrl(release?: string, page = 'Mobile_app'): string {
    const version = /^\d+\.\d+/.exec(release ?? '')?.[0];
    return `${DOCS_URL}/${version ? `${version}/` : ''}en/${page}`;
  }

  /** HTML of a link. */
  buildLink(url: string, text: string): string {
    return `<a href="${escapeHTML(url)}">${escapeHTML(text)}</a>`;
  }

  /** The address with which a page can show a YouTube video or playlist. Undefined for any other address. */
  getYoutubeEmbedUrl(url?: string): string | undefined {
    return url ? youtubeEmbedUrl(url) : undefined;
  }

  /** The user name before "@" at the beginning of a site's address. */
  getUsernameFromUrl(url: string): string | undefined {
    return /^(?:[a-z][a-z\d+.-]*:\/\/)?([^/?#]+)@/i.exec(url)?.[1];
  }

  stringContainsUrl(text: string): boolean {
    return /[a-z][a-z\d+.-]*:\/\/\S|www\.\S/i.test(text);
  }

  /** Texts keep the protocol that the site had when they were written, and "www.". Undefined for other sites. */
  private toAddressOfSite(url: string, siteUrl: string): string | undefined {
    const [address, start] = [url, siteUrl].map((text) => this.removeProtocolAndWWW(text));
    return address.startsWith(start) ? siteUrl + address.slice(start.length) : undefined;
  }

  /**
   * Whether a file really belongs to the site. With "../", an address can lead to another site on the same server,
   * which must not get the token.
   */
  private isFileOfSite(url: string, siteUrl: string): boolean {
    const start = siteUrl.replace(/\/$/, '') + FILE_PATH;
    return url.startsWith(start) && !!CoreUrl.followParents(url)?.startsWith(new URL(start).href);
  }
}

export const CoreUrlUtils = makeSingletonProxy(CoreUrlUtilsProvider);

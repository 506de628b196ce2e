/*
 * Builds an HTML page for a stored content, writes it to the device, and later gives out its
 * address with the parameters of the moment. What follows from the content and its libraries is
 * fixed in the page by createContentIndex, while display options, tracking and state are added to
 * the address by getContentIndexFileUrl, so the page need not be rewritten when they change. Other
 * methods build addresses and embed code for the site's own player and translate display options
 * to and from its parameters. Pages can be deleted in bulk apart from the contents, whereas
 * deleteContentByUrl removes the stored record and the folder.
 */
import { CoreXAPIIRI } from '@/core/features/xapi/classes/iri';
import { CoreFile } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { CorePath } from '@/core/singletons/path';
import type { CoreH5PContentData, CoreH5PDisplayOptions } from '../types';
import { contentPage } from './content-page';
import { CoreH5PCore, toDeviceUrl } from './core';
import { CoreH5PHelper } from './helper';
import type { CoreH5PStorage } from './storage';
import { treatH5PUrl } from './urls';

/**
 * Relative to the address of the site; both calculateOnlinePlayerUrl and getEmbedUrl append it.
 */
const ONLINE_PLAYER = '/h5p/embed.php';

/** Writes the pages that play stored contents, and finds them again. */
export class CoreH5PPlayer {
  constructor(
    private readonly h5pCore: CoreH5PCore,
    protected readonly h5pStorage: CoreH5PStorage,
  ) {}

  /** Writes the page of a content. Answers its address. */
  async createContentIndex(
    id: number,
    fileUrl: string,
    content: CoreH5PContentData,
    embedType: string,
    siteId?: string,
  ): Promise<string> {
    // These settings already have an entry for this content, with its parameters and library
    // files. The step below completes that entry, so getAssets has to come first.
    const { settings, styles, scripts } = await this.getAssets(id, content, embedType, siteId);
    const site = await CoreSites.getSite(siteId);
    const { h5pFS } = this.h5pCore;
    const core = h5pFS.getCoreH5PPath();
    const url = CoreUrlUtils.unfixPluginfileURL(fileUrl, site.getURL());
    // Adds to the entry in place, under the same "cid-" key that getAssets has used. With another
    // key there would be no object to assign to, and Object.assign would throw.
    Object.assign(settings.contents[this.getContentId(id)], {
      library: CoreH5PCore.libraryToString(content.library),
      fullScreen: content.library.fullscreen,
      exportUrl: '',
      embedCode: this.getEmbedCode(site.getURL(), url, true),
      resizeCode: this.getResizeCode(),
      title: content.slug,
      // they come with the page's address
      displayOptions: {},
      url: '',
      contentUrl: toDeviceUrl(h5pFS.getContentFolderPath(content.folderName, site.getId())),
      metadata: content.metadata,
      contentUserData: [{ state: '{}' }],
    });
    const page = contentPage({ id, title: content.title, settings, styles, scripts, integration: `${core}kestro/js` });
    const file = await CoreFile.writeFile(
      h5pFS.getContentIndexPath(content.folderName, site.getId()),
      new Blob([page], { type: 'text/html' }),
    );
    return file.toURL();
  }

  /** The address at which a stored content plays. Rejects when it isn't stored, or has no page. */
  async getContentIndexFileUrl(
    fileUrl: string,
    displayOptions?: CoreH5PDisplayOptions,
    component?: string,
    contextId?: number,
    siteId?: string,
    { saveFreq, state }: { saveFreq?: number; state?: string } = {},
  ): Promise<string> {
    // Asked for before anything else, so that a content without a page rejects before the other
    // values are worked out.
    const url = await this.h5pCore.h5pFS.getContentIndexFileUrl(fileUrl, siteId);
    const { id } = await this.h5pCore.h5pFramework.getContentDataByUrl(fileUrl, siteId);
    // The id is needed because display options are adjusted for each content. The component is
    // sent even when empty, but a value that is undefined, such as a missing saveFreq, is left out
    // below; otherwise it would arrive as the text "undefined".
    const params = {
      displayOptions: JSON.stringify(this.h5pCore.fixDisplayOptions(displayOptions ?? {}, id)),
      component: component ?? '',
      trackingUrl: contextId && (await CoreXAPIIRI.generate(contextId, 'activity', siteId)),
      saveFreq: saveFreq,
      state,
    };
    // Values are encoded here because the JSON of the display options has quotes, braces and
    // commas, and an address inside a parameter may have "&" or "?" of its own.
    const encoded = Object.entries(params)
      .filter(([, value]) => value !== undefined)
      .map(([name, value]) => [name, encodeURIComponent(value!)]);
    return CoreUrlUtils.addParamsToUrl(url, Object.fromEntries(encoded));
  }

  /** The address of the site's own player. */
  calculateOnlinePlayerUrl(
    siteUrl: string,
    fileUrl: string,
    displayOptions?: CoreH5PDisplayOptions,
    component?: string,
  ): string {
    // The file's address is a parameter within another address, so it is encoded as a whole. An
    // empty component becomes undefined.
    return CoreUrlUtils.addParamsToUrl(CorePath.concatenatePaths(siteUrl, ONLINE_PLAYER), {
      ...this.getUrlParamsFromDisplayOptions(displayOptions),
      url: encodeURIComponent(treatH5PUrl(fileUrl, siteUrl)),
      component: component || undefined,
    });
  }

  getEmbedUrl(siteUrl: string, fileUrl: string): string {
    return `${CorePath.concatenatePaths(siteUrl, ONLINE_PLAYER)}?url=${fileUrl}`;
  }

  /**
   * The address stands in an attribute, so it is escaped: "&" becomes "&amp;" and a quote can't
   * end the attribute early. Gives an empty text when embedding is off.
   */
  getEmbedCode(siteUrl: string, fileUrl: string, isEnabled = true): string {
    return isEnabled
      ? `<iframe src="${CoreTextUtils.escapeHTML(this.getEmbedUrl(siteUrl, fileUrl))}" allowfullscreen="allowfullscreen"></iframe>`
      : '';
  }

  getResizeCode(): string {
    return `<script src="${this.getResizerScriptUrl()}"></script>`;
  }

  getResizerScriptUrl(): string {
    return `${this.h5pCore.h5pFS.getCoreH5PPath()}js/h5p-resizer.js`;
  }

  /** The settings of a content's page, as far as they follow from its libraries, and the player's own files. */
  async getAssets(id: number, content: CoreH5PContentData, embedType?: string, siteId?: string) {
    // Splits off the player's own files, which go back to the caller as styles and scripts of the
    // page. The rest becomes part of the settings.
    const { cssRequires, jsRequires, ...common } = await CoreH5PHelper.getCoreAssets(siteId);
    // called first, as it also finds the libraries that the content needs
    const jsonContent = await this.h5pCore.filterParameters(content, siteId);
    const { scripts, styles } = await this.getDependencyFiles(id, content.folderName, siteId);
    // These scripts and styles belong to the content's libraries and travel inside the settings.
    // They are not the ones returned beside the settings, which are the player's.
    const contents: Record<string, Record<string, unknown>> = {
      [this.getContentId(id)]: { jsonContent, scripts, styles },
    };
    const kestroLibraryPaths = await this.h5pCore.getDependencyRoots(id, siteId);
    return { settings: { ...common, kestroLibraryPaths, contents }, styles: cssRequires, scripts: jsRequires };
  }

  /**
   * Takes only the preloaded dependencies, finds their files and turns these into addresses. It
   * reads what is recorded for the content, so the parameters must have been filtered before.
   */
  async getDependencyFiles(
    id: number,
    folderName: string,
    siteId?: string,
  ): Promise<{ scripts: string[]; styles: string[] }> {
    const libraries = await this.h5pCore.loadContentDependencies(id, 'preloaded', siteId);
    const files = this.h5pCore.getDependenciesFiles(
      libraries,
      folderName,
      this.h5pCore.h5pFS.getExternalH5PFolderPath(siteId),
      siteId,
    );
    return { scripts: this.h5pCore.getAssetsUrls(files.scripts), styles: this.h5pCore.getAssetsUrls(files.styles) };
  }

  /**
   * The key of a content in the page's settings: 7 gives "cid-7". getAssets and createContentIndex
   * must agree on it.
   */
  getContentId(id: number): string {
    return `cid-${id}`;
  }

  /** @param params Of the address of the site's own player. */
  getDisplayOptionsFromUrlParams(params?: Record<string, string | boolean | undefined>): CoreH5PDisplayOptions {
    if (!params || !Object.keys(params).length) return {};
    const copyright = [true, 'true', '1'].includes(params['copyright'] ?? '');
    return {
      export: false,
      embed: false,
      copyright,
      frame: copyright,
      icon: !!this.h5pCore.h5pFramework.getOption('icon'),
    };
  }

  /**
   * Without options no parameters are added at all. With options, each of the four is sent, and
   * one that isn't set counts as "0".
   */
  getUrlParamsFromDisplayOptions(options?: CoreH5PDisplayOptions): Record<string, string> {
    if (!options) return {};
    const flag = (isOn?: boolean): string => (isOn ? '1' : '0');
    return {
      frame: flag(options.frame),
      export: flag(options.export),
      embed: flag(options.embed),
      copyright: flag(options.copyright),
    };
  }

  async deleteContentByUrl(fileUrl: string, siteId?: string): Promise<void> {
    // Read before anything is deleted, since the record is what links the address to both the id
    // and the folder.
    const { id, foldername } = await this.h5pCore.h5pFramework.getContentDataByUrl(fileUrl, siteId);
    await CoreUtils.allPromises([
      this.h5pCore.h5pFramework.deleteContentData(id, siteId),
      this.h5pCore.h5pFS.deleteContentFolder(foldername, siteId),
    ]);
  }

  /** Deletes the pages of all contents. They are written again when they are needed. */
  async deleteAllContentIndexesForSite(siteId?: string): Promise<void> {
    // An empty id also falls back to the current site. With no current site either, there is
    // nothing to do.
    const id = siteId || CoreSites.getCurrentSiteId();
    if (!id) return;
    const contents = await this.h5pCore.h5pFramework.getAllContentData(id);
    // Errors are ignored for each content by itself, so one whose page can't be deleted doesn't
    // keep the others from being handled.
    await Promise.all(
      contents.map(({ foldername }) => CoreUtils.ignoreErrors(this.h5pCore.h5pFS.deleteContentIndex(foldername, id))),
    );
  }

  async deleteAllContentIndexes(): Promise<void> {
    const ids = await CoreSites.getSitesIds();
    // The id is passed on explicitly, as the pages of all sites are meant and not just those of
    // the current one.
    await Promise.all(ids.map((id) => this.deleteAllContentIndexesForSite(id)));
  }
}

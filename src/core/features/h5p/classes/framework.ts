/*
 * Reads and writes the tables of contents, of the libraries they use and of cached assets, while
 * the base class deals with the libraries themselves. Saving a content clears its filtered
 * parameters; these are later filled in through the field update, together with new usage rows.
 * Those rows then answer two questions: which libraries a content loads, and which contents a
 * library affects. Each method that touches the database looks it up by site id, so a call for one
 * site must pass the same id throughout.
 */
import { CoreError } from '@/core/classes/errors/error';
import { CoreTextUtils } from '@/core/services/text-utils';
import {
  CORE_H5P_CACHED_ASSETS_TABLE as ASSETS,
  CORE_H5P_CONTENT_LIBRARIES_TABLE as USAGES,
  CORE_H5P_CONTENTS_TABLE as CONTENTS,
  CORE_H5P_LIBRARIES_TABLE as LIBRARIES,
  type CoreH5PCachedAssetDBRecord,
  type CoreH5PContentDBRecord,
} from '../services/database';
import type {
  CoreH5PContentBeingSaved,
  CoreH5PContentData,
  CoreH5PContentDependency,
  CoreH5PLibraryUsage,
} from '../types';
import { CoreH5PDisplayOptionBehaviour } from './display-options';
import { getContentFolderNameByUrl } from './folders';
import { CoreH5PLibraryRecords } from './library-records';
import { slugify } from './names';

/** A stored content as the framework gives it: the library's fields stand beside the others. */
export type CoreH5PFrameworkContent = Omit<CoreH5PContentData, 'library'> & {
  libraryId: number;
  libraryName: string;
  libraryMajorVersion: number;
  libraryMinorVersion: number;
  libraryEmbedTypes: string;
  libraryFullscreen: number;
};

/**
 * The stored JSON has one of two shapes: an object with the parameters under "params" beside their
 * metadata, or the bare parameters themselves.
 */
interface StoredParams extends Record<string, unknown> {
  title?: unknown;
  metadata?: Record<string, unknown>;
  params?: unknown;
}

/** Keeps the libraries and contents of a site in its database. */
export class CoreH5PFramework extends CoreH5PLibraryRecords {
  async getContentData(id: number, siteId?: string): Promise<CoreH5PContentDBRecord> {
    return (await this.getDb(siteId)).getRecord(CONTENTS, { id });
  }

  async getContentDataByUrl(fileUrl: string, siteId?: string): Promise<CoreH5PContentDBRecord> {
    const db = await this.getDb(siteId);
    // without the folder, the content may still be found by its address
    const foldername = await getContentFolderNameByUrl(fileUrl, siteId).catch(() => undefined);
    // The folder is tried first, so a content is found even if its stored address differs from the
    // one given. The address is the second attempt.
    const [content] = foldername ? await db.getRecords<CoreH5PContentDBRecord>(CONTENTS, { foldername }) : [];
    return content ?? db.getRecord(CONTENTS, { fileurl: fileUrl });
  }

  async getAllContentData(siteId?: string): Promise<CoreH5PContentDBRecord[]> {
    return (await this.getDb(siteId)).getAllRecords(CONTENTS);
  }

  async loadContent(id?: number, fileUrl?: string, siteId?: string): Promise<CoreH5PFrameworkContent> {
    // An id of 0 counts as missing here, as ids are tested for truth.
    if (!id && !fileUrl) throw new CoreError('No id or fileUrl supplied to loadContent.');
    // With both given, the id decides and the address is ignored.
    const content = id ? await this.getContentData(id, siteId) : await this.getContentDataByUrl(fileUrl!, siteId);
    const library = await this.getLibraryById(content.mainlibraryid, siteId);

    // Null, whether stored or given back as the fallback, becomes an empty object, so the content
    // loads with the parameters "{}".
    const stored = CoreTextUtils.parseJSON<StoredParams | null>(content.jsoncontent, null) ?? {};
    // A title at the top level is only used if the metadata has none. The copy keeps the parsed
    // object unchanged, as it may be returned as the parameters below.
    const metadata = { ...stored.metadata };
    if (typeof stored.title === 'string') metadata['title'] ??= stored.title;
    // Both shapes end as bare parameters: {"params":{"a":1}} and {"a":1} each give {"a":1}. The
    // title and the slug come from the main library, while the content's own title is in the
    // metadata.
    return {
      id: content.id,
      params: JSON.stringify(stored.params ?? stored),
      embedType: 'iframe',
      disable: null,
      folderName: content.foldername,
      title: library.title,
      slug: `${slugify(library.title)}-${content.id}`,
      filtered: content.filtered,
      metadata,
      libraryId: library.id,
      libraryName: library.machinename,
      libraryMajorVersion: library.majorversion,
      libraryMinorVersion: library.minorversion,
      libraryEmbedTypes: library.embedtypes,
      libraryFullscreen: library.fullscreen,
    };
  }

  /** Stores a content, in the place of an earlier one of the same package. Answers its id. */
  async updateContent(
    content: CoreH5PContentBeingSaved,
    folderName: string,
    fileUrl: string,
    siteId?: string,
  ): Promise<number> {
    const { library, title } = content;
    const db = await this.getDb(siteId);
    // A library without an id gets that of the latest installed version with its name. The object
    // passed in is changed, so the id is there for later steps as well.
    if (library) library.libraryId ??= (await this.getLatestLibraryVersion(library.machineName, siteId)).id;
    if (typeof title === 'string') {
      // The later spread wins: with the package title "Quiz", metadata {"title":"Own"} keeps
      // "Own", and metadata without a title gets "Quiz". Parameters that parse to null leave just
      // the metadata.
      const params = CoreTextUtils.parseJSON<StoredParams | null>(content.params, null);
      // the title of the package is only used for contents without one of their own
      content.params = JSON.stringify({ ...params, metadata: { title, ...params?.metadata } });
    }
    // A content that already has an id is looked up by it, others by their folder, so installing a
    // package again finds the row from last time.
    const [earlier] = await db.getRecords<CoreH5PContentDBRecord>(
      CONTENTS,
      content.id ? { id: content.id } : { foldername: folderName },
    );
    const now = Date.now();
    // Taking over the earlier id and creation time keeps references to the content valid. The
    // filtered parameters belong to the old ones and are set to null, so they are worked out
    // again.
    const id = await db.insertRecord(CONTENTS, {
      id: content.id ?? earlier?.id,
      jsoncontent: content.params,
      mainlibraryid: library?.libraryId,
      timecreated: earlier?.timecreated ?? now,
      timemodified: now,
      filtered: null,
      foldername: folderName,
      fileurl: fileUrl,
    });
    // The id is also set on the object passed in. It is the given one, else that of the earlier
    // row, else that of the new row.
    return (content.id ??= earlier?.id ?? id!);
  }

  async updateContentFields(id: number, fields: Partial<CoreH5PContentDBRecord>, siteId?: string): Promise<void> {
    await (await this.getDb(siteId)).updateRecords(CONTENTS, { ...fields }, { id });
  }

  /** Has the parameters of the contents with these main libraries worked out anew. */
  async clearFilteredParameters(libraryIds?: number[], siteId?: string): Promise<void> {
    // Without ids nothing is changed, so the list in the condition below has at least one entry.
    if (!libraryIds?.length) return;
    const db = await this.getDb(siteId);
    // There is one placeholder for each id: three ids give "IN (?,?,?)".
    await db.updateRecordsWhere(
      CONTENTS,
      { filtered: null },
      `mainlibraryid IN (${libraryIds.map(() => '?').join()})`,
      libraryIds,
    );
  }

  /**
   * Removes the row and its library usages from the database. The content's folder is not touched
   * here.
   */
  async deleteContentData(id: number, siteId?: string): Promise<void> {
    await this.resetContentUserData(id);
    await Promise.all([
      (await this.getDb(siteId)).deleteRecords(CONTENTS, { id }),
      this.deleteLibraryUsage(id, siteId),
    ]);
  }

  /** The libraries that a content needs, by machine name, in the order in which they are loaded. */
  async loadContentDependencies(
    id: number,
    type?: string,
    siteId?: string,
  ): Promise<Record<string, CoreH5PContentDependency>> {
    const db = await this.getDb(siteId);
    // The aliases give the rows the field names of the dependency type. The file lists come from
    // the library, but dropCss comes from the usage, as it depends on what else the content loads.
    const rows = await db.getRecordsSql<CoreH5PContentDependency>(
      `SELECT hl.id AS libraryId, hl.machinename AS machineName, hl.majorversion AS majorVersion, hl.minorversion AS minorVersion,
       hl.patchversion AS patchVersion, hl.preloadedcss AS preloadedCss, hl.preloadedjs AS preloadedJs, hcl.dropcss AS dropCss,
       hcl.dependencytype AS dependencyType FROM ${USAGES} hcl JOIN ${LIBRARIES} hl ON hcl.libraryid = hl.id
       WHERE hcl.h5pid = ?${type ? ' AND hcl.dependencytype = ?' : ''} ORDER BY hcl.weight`,
      type ? [id, type] : [id],
    );
    // The keys keep the order by weight. If two rows have the same machine name, the later one
    // replaces the earlier but stays in its place.
    return Object.fromEntries(rows.map((row) => [row.machineName, row]));
  }

  /**
   * Only adds rows, so the earlier usages of the content have to be deleted before.
   */
  async saveLibraryUsage(h5pid: number, usages: Record<string, CoreH5PLibraryUsage>, siteId?: string): Promise<void> {
    const all = Object.values(usages);
    const db = await this.getDb(siteId);
    // A library can drop the styles of others, so the names are gathered from all usages before
    // the first row is written. If one lists "A, B", the rows of A and B both get dropcss 1.
    const dropped = new Set(
      all.flatMap(({ library }) => library.dropLibraryCss?.split(',').map((name) => name.trim()) ?? []),
    );
    await Promise.all(
      all.map(({ library: { libraryId, machineName }, type, weight }) =>
        db.insertRecord(USAGES, {
          h5pid,
          libraryid: libraryId,
          dependencytype: type,
          dropcss: dropped.has(machineName) ? 1 : 0,
          weight,
        }),
      ),
    );
  }

  async deleteLibraryUsage(h5pid: number, siteId?: string): Promise<void> {
    await (await this.getDb(siteId)).deleteRecords(USAGES, { h5pid });
  }

  /** The contents that use a library. */
  async getContentsOfLibrary(libraryId: number, siteId?: string): Promise<CoreH5PContentDBRecord[]> {
    // Contents are found by their usage rows, so those that need the library indirectly count too.
    // A content can have several rows for one library, and DISTINCT returns it once.
    return (await this.getDb(siteId)).getRecordsSql(
      `SELECT DISTINCT c.* FROM ${CONTENTS} c JOIN ${USAGES} u ON u.h5pid = c.id WHERE u.libraryid = ?`,
      [libraryId],
    );
  }

  async saveCachedAssets(
    hash: string,
    usages: Record<string, { libraryId: number }>,
    foldername: string,
    siteId?: string,
  ): Promise<void> {
    const db = await this.getDb(siteId);
    // One row for each library, all with the same hash, so that the assets can be found from any
    // library that is part of them.
    await Promise.all(
      Object.values(usages).map(({ libraryId }) => db.insertRecord(ASSETS, { hash, libraryid: libraryId, foldername })),
    );
  }

  async deleteCachedAssets(libraryid: number, siteId?: string): Promise<CoreH5PCachedAssetDBRecord[]> {
    const db = await this.getDb(siteId);
    const rows = await db.getRecords<CoreH5PCachedAssetDBRecord>(ASSETS, { libraryid });
    // Deletion goes by hash and so also removes the rows of other libraries that share these
    // assets, which are outdated as a whole once one library changes.
    if (rows.length)
      await db.deleteRecordsList(
        ASSETS,
        'hash',
        rows.map(({ hash }) => hash),
      );
    // The rows found for this library are returned because their folder names tell the file
    // storage which cached files to remove.
    return rows;
  }

  /** Does nothing, as the device keeps no data of users. */
  async resetContentUserData(_id: number): Promise<void> {}

  /**
   * The answer is the same for every option, and the default passed in has no effect: the author's
   * choice decides, and without one the option is off.
   */
  getOption(name: string, defaultValue?: unknown): CoreH5PDisplayOptionBehaviour {
    void [name, defaultValue];
    return CoreH5PDisplayOptionBehaviour.CONTROLLED_BY_AUTHOR_DEFAULT_OFF;
  }

  /**
   * Grants each permission for each content, without looking at either argument.
   */
  hasPermission(permission: number, id: number): boolean {
    void [permission, id];
    return true;
  }

  /**
   * No lookup is needed, as the slugs made when loading a content end with its id and so differ
   * between contents.
   */
  isContentSlugAvailable(_slug: string): boolean {
    return true;
  }
}

/*
 * Shows one level of a folder, either the top of the module or a folder inside of it. For the top
 * level it loads the folder and its files and formats them into a tree. For an inner folder the
 * tree part arrives as an input, so nothing is requested. Both ways end in show, which sorts the
 * level and builds the rows, and opening a row passes that part of the tree to the next page.
 */
import { Component, Input, type OnInit } from '@angular/core';
import { Md5 } from 'ts-md5';
import { CoreCourseModuleMainResourceComponent } from '@/core/features/course/classes/main-resource-component';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleContentFile } from '@/core/features/course/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_FOLDER_COMPONENT, ADDON_MOD_FOLDER_PAGE_NAME } from '../../constants';
import { AddonModFolder } from '../../services/folder';
import { AddonModFolderHelper } from '../../services/folder-helper';
import type { AddonModFolderFolder, AddonModFolderSubfolder, AddonModFolderTreeNode } from '../../types';

/** Files and folders. A folder inside of it opens on a page of its own. */
@Component({
  selector: 'addon-mod-folder-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModFolderIndexComponent extends CoreCourseModuleMainResourceComponent implements OnInit {
  /** What the site says of the folder. Given to the pages of folders inside of it. */
  @Input() folderInstance?: AddonModFolderFolder;
  /** The folder inside of it to show. */
  @Input() subfolder?: AddonModFolderSubfolder;

  override component = ADDON_MOD_FOLDER_COMPONENT;
  protected override pluginName = 'folder';

  contents?: AddonModFolderTreeNode;
  /** Folders first. */
  rows: (AddonModFolderSubfolder | CoreCourseModuleContentFile)[] = [];

  override ngOnInit(): void {
    super.ngOnInit();
    // The top level starts loading without waiting for it, and the rest of the method is for inner
    // folders.
    if (!this.subfolder) return void this.loadContent();

    // The folder's intro is preferred even when it is empty; the module's description is used just
    // when no folder was handed over.
    this.description = this.folderInstance ? this.folderInstance.intro : this.module.description;
    this.show(this.subfolder);
    // No request runs for an inner folder, so the loading state is ended by hand.
    this.showLoading = false;
  }

  /**
   * Tells the two kinds of row apart by the "folders" property, which a subfolder has even when it
   * holds none. A row gives a value from exactly one of asFolder and asFile.
   */
  asFolder(row: AddonModFolderSubfolder | CoreCourseModuleContentFile): AddonModFolderSubfolder | undefined {
    return 'folders' in row ? row : undefined;
  }

  asFile(row: AddonModFolderSubfolder | CoreCourseModuleContentFile): CoreCourseModuleContentFile | undefined {
    return 'folders' in row ? undefined : row;
  }

  openFolder(subfolder: AddonModFolderSubfolder): void {
    const { module, folderInstance, courseId } = this;
    // A path such as "/a/b/" has slashes and would split into several parts of the route; its hash
    // is a single part of fixed length.
    const hash = Md5.hashStr(subfolder.filepath);
    void CoreNavigator.navigateToSitePath(`${ADDON_MOD_FOLDER_PAGE_NAME}/${courseId}/${module.id}/${hash}`, {
      params: { module, folderInstance, subfolder },
    });
  }

  protected override async fetchContent(refresh = false): Promise<void> {
    // The folder and its files are requested together, and if either fails nothing on the page is
    // replaced.
    const { module, courseId } = this;
    // without this, a refresh would show the files that came with the course, however old
    const ignoreCache = refresh && CoreNetwork.isOnline();
    const [folder, files] = await Promise.all([
      AddonModFolder.getFolder(courseId, module.id),
      CoreCourse.getModuleContents(module, undefined, undefined, false, ignoreCache),
    ]);
    this.folderInstance = folder;
    this.dataRetrieved.emit(folder);
    this.description = folder.intro;
    this.show(AddonModFolderHelper.formatContents(files));
  }

  /**
   * Sorts the given arrays in place and ignores case, so "b.txt" and "A.txt" become "A.txt",
   * "b.txt". Deeper levels stay as they are until their own page shows them.
   */
  protected sortFilesAndFolders({ folders, files }: AddonModFolderTreeNode): void {
    const byName = (one: { filename: string }, other: { filename: string }): number =>
      one.filename.toLowerCase().localeCompare(other.filename.toLowerCase());
    folders.sort(byName);
    files.sort(byName);
  }

  protected override async invalidateContent(): Promise<void> {
    await AddonModFolder.invalidateContent(this.module.id, this.courseId);
  }

  protected override async logActivity(): Promise<void> {
    // A failure to log the view on the site is ignored, so the analytics event is still sent.
    if (this.module.instance) await CoreUtils.ignoreErrors(AddonModFolder.logView(this.module.instance));
    await this.analyticsLogEvent('mod_folder_view_folder');
  }

  /**
   * Sorting has to come first, as the rows are a copy of the two arrays and would not follow a
   * later sort.
   */
  private show(contents: AddonModFolderTreeNode): void {
    this.sortFilesAndFolders(contents);
    this.contents = contents;
    this.rows = [...contents.folders, ...contents.files];
  }
}

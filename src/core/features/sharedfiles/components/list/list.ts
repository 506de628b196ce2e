import { Component, EventEmitter, Input, type OnDestroy, type OnInit, Output } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { CorePath } from '@/core/singletons/path';
import { CoreSharedFiles } from '../../services/sharedfiles';

/** The files that other apps have shared with an account. It shows one folder at a time. */
@Component({ selector: 'core-shared-files-list', templateUrl: './list.html', standalone: false })
export class CoreSharedFilesListComponent implements OnInit, OnDestroy {
  /** Id of the account; the current one by default. */
  @Input() siteId = '';
  /** If given, files of other types are left out. */
  @Input() mimetypes?: string[];
  @Input({ transform: isOn }) isModal = false;
  /** Whether the user can rename and delete files. */
  @Input({ transform: isOn }) manage = false;
  /** Whether a tap selects a file. Otherwise, it opens the file. */
  @Input({ transform: isOn }) pick = false;
  /** Path of the folder, relative to the folder with all shared files. */
  @Input() path = '';
  @Input({ transform: isOn }) showSitePicker = false;

  @Output() readonly onPathChanged = new EventEmitter<string>();
  @Output() readonly onFilePicked = new EventEmitter<FileEntry>();

  files: FileEntry[] = [];
  filesLoaded = false;

  private readonly observer = CoreEvents.on(CoreEvents.FILE_SHARED, ({ siteId }) => {
    if (siteId === this.siteId) void this.loadFiles();
  });

  ngOnInit(): void {
    this.siteId ||= CoreSites.getCurrentSiteId();
    void this.loadFiles();
  }

  ngOnDestroy(): void {
    this.observer.off();
  }

  async loadFiles(): Promise<void> {
    const { siteId, path } = this;
    const files = await CoreSharedFiles.getSiteSharedFiles(siteId, path, this.mimetypes);
    if (siteId !== this.siteId || path !== this.path) return; // the user has opened another folder meanwhile
    this.files = files;
    this.filesLoaded = true;
  }

  openFolder({ name }: FileEntry): void {
    this.changePath(CorePath.concatenatePaths(this.path, name));
  }

  leaveFolder(): void {
    this.changePath(CoreFile.getFileAndDirectoryFromPath(this.path).directory);
  }

  changeSite(siteId: string): void {
    if (siteId === this.siteId) return;
    this.siteId = siteId;
    this.changePath('');
  }

  private changePath(path: string): void {
    this.path = path;
    this.filesLoaded = false;
    void this.loadFiles();
    this.onPathChanged.emit(path);
  }
}

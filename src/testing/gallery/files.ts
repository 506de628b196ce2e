/*
 * Shows files from the site, files written to the device, attachments, pictures and the recorder,
 * without a site behind them. The context classes therefore prepare what a running session would
 * provide: one sets download states on the components, one writes real files and one enables the
 * sources for uploads. Most of the file descriptions come from REPORT, partly as copies.
 */
import { type AfterViewInit, Directive, type QueryList, ViewChildren } from '@angular/core';
import { CoreFileComponent } from '@/core/components/file/file';
import { CoreConstants } from '@/core/constants';
import { registerSources } from '@/core/features/fileuploader/fileuploader.module';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreFileUploaderDelegate } from '@/core/features/fileuploader/services/fileuploader-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, type FileEntry } from '@/core/services/file';
import type { CoreFileEntry, CoreWSFile } from '@/core/services/file-helper';
import { localUrls } from '@/device';
import type { GalleryExample } from './example';

/**
 * Used as it is by two examples. Those that need another name or a list of their own copy it
 * first.
 */
const REPORT: CoreWSFile = {
  filename: 'Field trip report.pdf',
  fileurl: 'https://school.example/report.pdf',
  filesize: 1_480_000,
  timemodified: 1_735_000_000,
};

const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="400" height="225"><path fill="#0f6b5c" d="M0 0h400v225H0z"/>
  <path fill="#62c2a8" d="M0 200 120 90l110 90L330 60l70 70v95H0z"/></svg>`;
/**
 * Encoded because the # of the first colour would otherwise end the picture and start a fragment.
 */
const PICTURE_URL = `data:image/svg+xml,${encodeURIComponent(PICTURE)}`;

const { DOWNLOADED, DOWNLOADING, NOT_DOWNLOADED, OUTDATED } = CoreConstants;

/** Shows a file in each of its possible states. */
@Directive()
class States implements AfterViewInit {
  /**
   * The order matters: a name gets the state at the same position in `ngAfterViewInit`, so "On its
   * way.mp4" is the one that is downloading.
   */
  names = [
    'Not here yet.docx',
    'On its way.mp4',
    'Here.pdf',
    'There is a newer one of this file, whose name is longer than a line.pptx',
  ];
  /**
   * Must stay below `names`, as fields are set from top to bottom. Apart from the name, the files
   * are equal.
   */
  files = this.names.map((filename) => ({ ...REPORT, filename }));
  /**
   * Filled by Angular when the view is created, so the constructor and the fields above can't use
   * it yet.
   */
  @ViewChildren(CoreFileComponent) private components!: QueryList<CoreFileComponent>;

  /**
   * The timeout moves the changes out of the current check of the view. In development mode,
   * Angular reports an error if a bound value changes right after it was checked.
   */
  ngAfterViewInit(): void {
    const states = [NOT_DOWNLOADED, DOWNLOADING, DOWNLOADED, OUTDATED];
    // sets the states directly, as there is no site that could tell them
    setTimeout(() =>
      this.components.forEach((component, index) => {
        const state = states[index];
        // Positions 2 and 3 count as downloaded: an outdated file is on the device as well, only
        // in an older version.
        Object.assign(component, {
          canDownload: true,
          state,
          isDownloading: state === DOWNLOADING,
          isDownloaded: index > 1,
        });
      }),
    );
  }
}

/**
 * The list is empty at first and gets both files in one step when they have been written.
 */
class LocalFiles {
  files: FileEntry[] = [];

  constructor() {
    void this.write();
  }

  /**
   * A constructor can't wait, so the work is done here. If one of the files can't be written,
   * `files` stays empty, as Promise.all then fails as a whole.
   */
  private async write(): Promise<void> {
    await localUrls.ready();
    const names = ['Poem.txt', 'Recording of the choir.mp3'];
    // Both files have the same 7200 characters of text, 900 times 8. The recording is one by its
    // name only.
    this.files = await Promise.all(names.map((name) => CoreFile.writeFile(`gallery/${name}`, 'Spring. '.repeat(900))));
  }
}

/**
 * The constructor does all the preparation, so it is done before the template reads `files` from
 * this object.
 */
class Attachments {
  /**
   * Starts with one file of 1,480,000 bytes, below the maximum of 2,097,152 in the template, which
   * also sets a maximum of three files.
   */
  files: CoreFileEntry[] = [{ ...REPORT }];

  constructor() {
    registerSources();
    // usually done when a user logs in
    Object.assign(CoreFileUploaderDelegate, { enabledHandlers: CoreFileUploaderDelegate['handlers'] });
  }
}

export const filesExamples: GalleryExample[] = [
  {
    title: 'Files of the site',
    template: `
      <core-file *ngFor="let file of files" [file]="file" canDownload="0"></core-file>
      <core-file [file]="{ filename: 'No size and no date.zip' }" [canDelete]="true"></core-file>
    `,
    context: States,
  },
  {
    title: 'Files of the device',
    template: '<core-local-file *ngFor="let file of files" [file]="file" manage="true"></core-local-file>',
    context: LocalFiles,
  },
  {
    title: 'Attachments',
    template: `
      <core-attachments
        [files]="files" maxSize="2097152" maxSubmissions="3" allowOffline="true" required="true" acceptedTypes=".pdf, image, audio/mpeg"
      ></core-attachments>
    `,
    context: Attachments,
  },
  {
    title: 'Files with their pictures',
    template: '<core-files [files]="files" showInline="true" [extraHtml]="[\'Taken by <b>Ada</b>\']"></core-files>',
    context: class {
      /**
       * The picture is inside its own address and needs no connection. The report beside it is a
       * PDF, which shows how a file of another type looks in the same list.
       */
      files: CoreWSFile[] = [{ filename: 'Mountains.svg', fileurl: PICTURE_URL }, REPORT];
    },
  },
  {
    title: 'Viewer and recorder',
    template: `
      <ion-button (click)="viewImage()">Picture</ion-button>
      <ion-button (click)="record()">Recorder</ion-button>
      <ion-button fill="outline" [core-download-file]="file">Download</ion-button>
      <p>{{ answer }}</p>
    `,
    context: class {
      answer = '';
      file = REPORT;
      viewImage = (): Promise<void> => CoreDomUtils.viewImage(PICTURE_URL, 'Mountains');

      /**
       * A failure ends up in the answer as text, in the quotes that JSON puts around a string.
       */
      async record(): Promise<void> {
        this.answer = JSON.stringify(await CoreFileUploader.captureAudioInApp().catch(String));
      }
    },
  },
];

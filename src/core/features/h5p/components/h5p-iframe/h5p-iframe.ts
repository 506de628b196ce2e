import {
  type AfterViewInit,
  Component,
  ElementRef,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  type SimpleChanges,
} from '@angular/core';
import type { CoreIframePlay } from '@/core/components/iframe/iframe';
import { isOn } from '@/core/directives/flags';
import { isStoredPageUrl } from '@/core/services/iframe-utils/stored-pages';
import { CoreSites } from '@/core/services/sites';
import { CoreLogger } from '@/core/singletons/logger';
import { isNotFound } from '@/core/services/file';
import { CoreH5PHelper } from '../../classes/helper';
import { askForMicrophone, wantsMicrophone } from '../../classes/microphone';
import { CoreH5P } from '../../services/h5p';
import type { CoreH5PDisplayOptions } from '../../types';

/** Plays a content: from the device when it is there, else on the site. */
@Component({
  selector: 'core-h5p-iframe',
  templateUrl: './h5p-iframe.html',
  styleUrl: './h5p-iframe.scss',
  standalone: false,
})
export class CoreH5PIframeComponent implements AfterViewInit, OnChanges, OnDestroy {
  /** Address of the package. */
  @Input() fileUrl?: string;
  @Input() displayOptions?: CoreH5PDisplayOptions;
  /** Where the site plays the same content. */
  @Input() onlinePlayerUrl?: string;
  /** Whose results they are; empty when nobody wants them. */
  @Input() trackComponent?: string;
  @Input() contextId?: number;
  /** Whether a content that wants the full screen can have that of the app. */
  @Input({ transform: isOn }) enableInAppFullscreen = false;
  /** How often the content saves its state, in seconds. */
  @Input() saveFreq?: number;
  /** JSON text. */
  @Input() state?: string;
  /**
   * Receives what is done in a content of the device. Without it, and for contents that the site plays, windows get a
   * message.
   */
  @Input() onResults?: CoreIframePlay['onResults'];

  src?: string;
  play?: CoreIframePlay;
  /** Whether a content of the device is on its way. Its frame stays empty until it says something. */
  isStarting = true;
  /** Whether the content has said that it could not start. */
  isBroken = false;
  hasMicrophone = false;
  /** Key of the reason why the content can't listen to the user, if it wants to. */
  microphoneProblem?: string;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * The window of the frame. It is kept after the frame has gone, as the last messages of a content still come from it.
   */
  private frameWindow?: Window | null;
  private readonly destroying = new AbortController();

  constructor() {
    CoreH5PHelper.addResizerScript();
    const { signal } = this.destroying;
    window.addEventListener('message', (event) => this.followStart(event), { signal });
  }

  ngAfterViewInit(): void {
    this.rememberWindow();
  }

  async ngOnChanges({ fileUrl, onlinePlayerUrl }: SimpleChanges): Promise<void> {
    if (fileUrl || onlinePlayerUrl) await this.show();
  }

  ngOnDestroy(): void {
    this.rememberWindow();
    this.destroying.abort();
  }

  /** Starts anew, with another frame. */
  async tryAgain(): Promise<void> {
    this.src = undefined;
    this.isStarting = true;
    this.isBroken = false;
    await this.show();
  }

  rememberWindow(): void {
    this.frameWindow = this.element.querySelector('iframe')?.contentWindow ?? this.frameWindow;
  }

  /** Whether a message comes from the content that is, or was, shown here. */
  hasSent({ source, origin }: MessageEvent): boolean {
    // messages of stored pages lose their source with the frame
    if (!source) return this.destroying.signal.aborted && isStoredPageUrl(origin);
    for (let sender = source as Window; ; sender = sender.parent) {
      if (sender === this.frameWindow) return true;
      if (sender === sender.parent || !sender.parent) return false;
    }
  }

  private followStart(event: MessageEvent): void {
    const { context, action } = (event.data ?? {}) as { context?: unknown; action?: unknown };
    if (context !== 'h5p' || !this.hasSent(event)) return;
    this.isStarting = false;
    this.isBroken ||= action === 'failed';
  }

  private async show(): Promise<void> {
    const { fileUrl } = this;
    const page = await this.findLocalPage();
    const wants = !!page && !!fileUrl && (await wantsMicrophone(fileUrl));
    const problem = wants ? await askForMicrophone(fileUrl) : undefined;
    if (fileUrl !== this.fileUrl || this.destroying.signal.aborted) return;
    this.microphoneProblem = problem;
    this.hasMicrophone = wants && !problem;
    const src = page ?? this.onlinePlayerUrl;
    if (src !== this.src) this.isStarting = !!page; // the frame tells by itself when it loads a page of the site
    if (this.onResults) this.play ??= { onResults: this.onResults }; // another object would load the page again
    this.src = src;
  }

  /** The page of a package that is on the device. It may have gone since, and is written again then. */
  private async findLocalPage(): Promise<string | undefined> {
    const { fileUrl, displayOptions, trackComponent, contextId, saveFreq, state } = this;
    const siteId = CoreSites.getCurrentSiteId();
    if (!fileUrl) return undefined;
    const find = (): Promise<string> =>
      CoreH5P.h5pPlayer.getContentIndexFileUrl(fileUrl, displayOptions, trackComponent, contextId, siteId, {
        saveFreq,
        state,
      });
    try {
      return await find().catch(async (error: unknown) => {
        if (!isNotFound(error)) throw error;
        await CoreH5PHelper.writeContentPage(undefined, fileUrl, siteId);
        return find();
      });
    } catch (error) {
      CoreLogger.getInstance('CoreH5PIframeComponent').debug('Not on the device', error);
      return undefined;
    }
  }
}

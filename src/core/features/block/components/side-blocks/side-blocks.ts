/*
 * Loads the blocks of a course or of a user's page and shows them in a side panel that can be
 * refreshed and closed. The context level decides both where the blocks are read from and which
 * stored data a refresh invalidates. A load replaces the whole list, or empties it and sets the
 * failure flag. After the first load the panel scrolls to the wanted block, if one was given, as
 * soon as that block's element exists.
 */
import {
  Component,
  ElementRef,
  inject,
  Input,
  type OnDestroy,
  type OnInit,
  QueryList,
  ViewChildren,
} from '@angular/core';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCoursesDashboard } from '@/core/features/courses/services/dashboard';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { ModalController } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreBlockHelper } from '../../services/block-helper';
import type { CoreBlockRecord } from '../../types';
import { CoreBlockComponent } from '../block/block';

/** Time until a block has its full height after it has appeared, in milliseconds. */
const FOCUS_DELAY = 200;

/** A panel with the blocks that are beside a page on the site. */
@Component({
  selector: 'core-block-side-blocks',
  templateUrl: './side-blocks.html',
  styleUrl: './side-blocks.scss',
  standalone: false,
})
export class CoreBlockSideBlocksComponent implements OnInit, OnDestroy {
  /** "course" for the blocks of a course, "user" for those of a page of the user. */
  @Input() contextLevel = '';
  /** Id of that course or user. */
  @Input() instanceId!: number;
  /** Instance id of the block to which the panel scrolls first. */
  @Input() initialBlockInstanceId?: number;
  /** The site's name for the user's page. */
  @Input() myDashboardPage?: string;

  @ViewChildren(CoreBlockComponent) blocksComponents?: QueryList<CoreBlockComponent>;

  blocks: CoreBlockRecord[] = [];
  loaded = false;
  hasFailed = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private focusObserver?: MutationObserver;
  private focusTimer?: ReturnType<typeof setTimeout>;

  async ngOnInit(): Promise<void> {
    // A failed load is handled inside loadContent, so the panel counts as loaded then too and can
    // show the failure.
    await this.loadContent();
    this.loaded = true;
    this.focusInitialBlock();
  }

  ngOnDestroy(): void {
    this.focusObserver?.disconnect();
    clearTimeout(this.focusTimer);
  }

  async closeModal(): Promise<void> {
    await ModalController.dismiss();
  }

  async doRefresh(refresher?: CoreRefresher): Promise<void> {
    // Has to come before the load, which could otherwise get the stored blocks again. If it fails,
    // the blocks are still loaded.
    await CoreUtils.ignoreErrors(this.invalidateBlocks());
    await this.loadContent();
    await refresher?.complete();
  }

  async invalidateBlocks(): Promise<void> {
    const blocks = this.blocksComponents?.toArray() ?? [];
    // Failures of single blocks are ignored here, so they can't make the whole call fail; a
    // failure for the list itself still reaches the caller.
    await CoreUtils.allPromises([
      this.contextLevel === 'course'
        ? CoreCourse.invalidateCourseBlocks(this.instanceId)
        : CoreCoursesDashboard.invalidateDashboardBlocks(this.myDashboardPage),
      ...blocks.map((block) => CoreUtils.ignoreErrors(block.invalidate())),
    ]);
  }

  async loadContent(): Promise<void> {
    try {
      this.blocks = (await this.getBlocks()).filter((block) => !isEmptyText(block));
      this.hasFailed = false;
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      this.blocks = [];
      this.hasFailed = true;
    }
  }

  /** Scrolls to the wanted block once it is shown. */
  focusInitialBlock(): void {
    // The panel may have been closed during the load. ngOnDestroy has then already run, and
    // nothing would disconnect an observer started now.
    if (!this.initialBlockInstanceId || !this.element.isConnected) return;

    const selector = `#block-${this.initialBlockInstanceId}`;
    const focus = (): boolean => {
      if (!this.element.querySelector(selector)) return false;
      // Without this, each later change in the panel would start another timer and scroll again.
      this.focusObserver?.disconnect();
      this.focusTimer = setTimeout(
        () => void CoreDom.scrollToElement(this.element, selector, { addYAxis: -10 }),
        FOCUS_DELAY,
      );
      return true;
    };
    if (focus()) return;
    this.focusObserver = new MutationObserver(focus);
    // Ids are watched as well as new elements, because a pre-rendered block sets its id some time
    // after its element was inserted.
    this.focusObserver.observe(this.element, { childList: true, subtree: true, attributeFilter: ['id'] });
  }

  private async getBlocks(): Promise<CoreBlockRecord[]> {
    if (this.contextLevel === 'course') return CoreBlockHelper.getCourseBlocks(this.instanceId);
    return (await CoreCoursesDashboard.getDashboardBlocks(undefined, undefined, this.myDashboardPage)).sideBlocks;
  }
}

/**
 * Applies to blocks of type "html" alone; a block of another type stays in the list even without
 * content.
 */
function isEmptyText({ name, contents }: CoreBlockRecord): boolean {
  return name === 'html' && CoreTextUtils.htmlIsBlank(contents?.content ?? '');
}

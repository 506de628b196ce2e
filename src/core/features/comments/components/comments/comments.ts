/*
 * Loads the number of comments of one item, shows it, and opens the page with the comments. The
 * number is loaded at the start, after a change of the inputs, on a refresh, and when the site
 * switches comments on again. Events of the current site also reach it: one makes it load again,
 * another adds a difference to the number shown. Loads are numbered, so that an outdated one can't
 * overwrite the result of a newer one.
 */
import {
  Component,
  EventEmitter,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  Output,
  type SimpleChanges,
} from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CORE_COMMENTS_COUNT_CHANGED, CORE_COMMENTS_PAGE_NAME, CORE_COMMENTS_REFRESH_COMMENTS } from '../../constants';
import { CoreComments } from '../../services/comments';
import type { CoreCommentsItem } from '../../types';

/** Shows how many comments an item has, and opens them. */
@Component({
  selector: 'core-comments',
  templateUrl: './comments.html',
  styleUrl: './comments.scss',
  standalone: false,
})
export class CoreCommentsCommentsComponent implements OnInit, OnChanges, OnDestroy {
  @Input({ required: true }) contextLevel!: string;
  @Input({ required: true }) instanceId!: number;
  @Input({ required: true }) component!: string;
  @Input({ required: true }) itemId!: number;
  @Input() area = '';
  /** Title of the page with the comments. */
  @Input() title?: string;
  @Input() courseId?: number;
  /** Whether it is shown as a list item and not as a link. */
  @Input({ transform: isOn }) showItem = false;

  /**
   * Emits true when a load starts and false when the latest one has its result. Overlapping loads
   * can therefore emit true twice before a single false.
   */
  @Output() readonly onLoading = new EventEmitter<boolean>();

  disabled = CoreComments.areCommentsDisabledInSite();
  commentsLoaded = false;
  /**
   * A text because it may end with "+", which a number couldn't hold.
   */
  commentsCount = '';
  countError = false;

  private readonly observers: CoreEventObserver[];
  private loads = 0;

  constructor() {
    const siteId = CoreSites.getCurrentSiteId();
    this.observers = [
      CoreEvents.on(
        CoreEvents.SITE_UPDATED,
        () => {
          const wasDisabled = this.disabled;
          this.disabled = CoreComments.areCommentsDisabledInSite();
          // No count is loaded while comments are disabled, so it has to be fetched once they are
          // available.
          if (wasDisabled && !this.disabled) void this.fetchData();
        },
        siteId,
      ),
      CoreEvents.on(
        CORE_COMMENTS_REFRESH_COMMENTS,
        (data) => {
          if (this.isMeant(data)) void this.doRefresh();
        },
        siteId,
      ),
      CoreEvents.on(
        CORE_COMMENTS_COUNT_CHANGED,
        (data) => {
          // A text such as "20+" gives no exact number to add to, and after an error the text
          // holds a negative number.
          if (!this.isMeant(data) || this.commentsCount.endsWith('+') || this.countError) return;
          // With "3" and a change of -1 this gives "2"; with "0" it stays "0".
          this.commentsCount = String(Math.max(0, Number(this.commentsCount) + data.countChange));
        },
        siteId,
      ),
    ];
  }

  ngOnInit(): void {
    void this.fetchData();
  }

  ngOnChanges(changes: SimpleChanges): void {
    // Angular calls this before ngOnInit too. Nothing is loaded at that point, so the first load
    // is left to ngOnInit.
    if (this.commentsLoaded && Object.keys(changes).length) void this.fetchData();
  }

  ngOnDestroy(): void {
    this.observers.forEach((observer) => observer.off());
  }

  /** Reads the number of comments from the site again. */
  async doRefresh(): Promise<void> {
    const { contextLevel, instanceId, component, itemId, area } = this;
    // If invalidating fails, the count is still fetched.
    await CoreUtils.ignoreErrors(
      CoreComments.invalidateCommentsData(contextLevel, instanceId, component, itemId, area),
    );
    await this.fetchData();
  }

  async openComments(event?: Event): Promise<void> {
    // Keeps the click from following a link or reaching elements around this one that react to
    // clicks.
    event?.preventDefault();
    event?.stopPropagation();
    if (this.disabled || this.countError) return;

    const { contextLevel, instanceId, component, itemId, area, title, courseId } = this;
    await CoreNavigator.navigateToSitePath(
      `${CORE_COMMENTS_PAGE_NAME}/${contextLevel}/${instanceId}/${component}/${itemId}`,
      {
        params: { area, title, courseId },
      },
    );
  }

  private async fetchData(): Promise<void> {
    if (this.disabled) return;
    const { contextLevel, instanceId, component, itemId, area } = this;
    // If load 2 starts while load 1 waits, load 1 later finds the counter at 2 and leaves the
    // state alone.
    const load = ++this.loads;
    this.commentsLoaded = false;
    this.onLoading.emit(true);

    const count = await CoreComments.getCommentsCount(contextLevel, instanceId, component, itemId, area);
    // the component shows another item now
    if (load !== this.loads) return;
    this.commentsCount = count;
    // parseInt ignores a trailing "+": "20+" gives 20 and is fine, while "-1" counts as an error.
    this.countError = parseInt(count, 10) < 0;
    this.commentsLoaded = true;
    this.onLoading.emit(false);
  }

  /** Whether an event is about this item. Properties that the event doesn't have match every item. */
  private isMeant(data: Partial<CoreCommentsItem>): boolean {
    // An event with just a context level and an instance id, for example, is meant for each item
    // of that instance.
    return (['contextLevel', 'instanceId', 'component', 'itemId', 'area'] as const).every(
      (name) => data[name] === undefined || data[name] === this[name],
    );
  }
}

import {
  ChangeDetectorRef,
  Component,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  type SimpleChanges,
  type Type,
  ViewChild,
} from '@angular/core';
import { first, startWith, type Subscription, switchMap, tap } from 'rxjs';
import { CoreDynamicComponent } from '@/core/components/dynamic/dynamic';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreBlockDelegate } from '../../services/block-delegate';
import type { CoreBlockDisplayData, CoreBlockRecord } from '../../types';

/** Shows a block as soon as the app knows which component it needs. */
@Component({
  selector: 'core-block',
  templateUrl: './block.html',
  styleUrl: './block.scss',
  host: { '[attr.aria-busy]': 'isPreparing' },
  standalone: false,
})
export class CoreBlockComponent implements OnChanges, OnDestroy {
  @Input({ required: true }) block?: CoreBlockRecord;
  /** "course" on pages of a course, "user" on those of the user. */
  @Input() contextLevel = '';
  /** Id of that course or user. */
  @Input() instanceId?: number;
  /** Values for further inputs of the block's component. */
  @Input() extraData?: Record<string, unknown>;
  /** Id of the element that is the name of the block for screen readers. */
  @Input() labelledBy?: string;

  @ViewChild(CoreDynamicComponent) dynamicComponent?: CoreDynamicComponent;

  loaded = false;
  /** Whether the app is still looking for the component. */
  isPreparing = false;
  class = '';
  componentClass?: Type<unknown>;
  data: Record<string, unknown> = {};

  private readonly logger = CoreLogger.getInstance('CoreBlockComponent');
  private readonly changeDetector = inject(ChangeDetectorRef);
  private blockSubscription?: Subscription;

  ngOnChanges({ block, extraData }: SimpleChanges): void {
    if (block && this.block?.visible) this.resolveBlock(this.block);
    if (extraData) Object.assign(this.data, this.extraData);
  }

  ngOnDestroy(): void {
    this.blockSubscription?.unsubscribe();
  }

  /** Makes the stored data of the block old, so that the site is asked again. */
  async invalidate(): Promise<void> {
    await this.dynamicComponent?.callComponentMethod<Promise<void>>('invalidateContent');
  }

  /** Asks for the component of the block. If there is none yet, asks again whenever other blocks become available. */
  private resolveBlock(block: CoreBlockRecord): void {
    this.blockSubscription?.unsubscribe();
    this.isPreparing = true;
    this.blockSubscription = CoreBlockDelegate.blocksUpdateObservable
      .pipe(
        startWith(undefined),
        switchMap(() => CoreBlockDelegate.getBlockDisplayData(block, this.contextLevel, this.instanceId ?? 0)),
        tap({ next: () => (this.isPreparing = false), error: () => (this.isPreparing = false) }),
        first((displayData) => !!displayData),
      )
      .subscribe({
        next: (displayData) => displayData && this.show(block, displayData),
        error: (error) => {
          this.logger.error(`Error getting the block ${block.name}`, error); // the page is shown without this block
          this.loaded = true;
        },
      });
  }

  private show(block: CoreBlockRecord, displayData: CoreBlockDisplayData): void {
    const { title, component, link = null, linkParams = null, navOptions = null, componentData } = displayData;
    if (this.componentClass && this.componentClass !== component) {
      this.componentClass = undefined;
      this.changeDetector.detectChanges(); // removes the component before
    }
    const { contextLevel, instanceId, extraData } = this;
    this.data = {
      title,
      block,
      contextLevel,
      instanceId,
      link,
      linkParams,
      navOptions,
      ...extraData,
      ...componentData,
    };
    this.class = displayData.class;
    this.componentClass = component;
    this.loaded = true;
    this.changeDetector.markForCheck();
  }
}

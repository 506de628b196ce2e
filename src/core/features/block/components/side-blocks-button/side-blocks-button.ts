import { Component, ElementRef, inject, Input, type OnDestroy } from '@angular/core';
import type { CoreUserTourDirectiveOptions } from '@/core/features/usertours/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { Translate } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreBlockSideBlocksComponent } from '../side-blocks/side-blocks';
import { CoreBlockSideBlocksTourComponent } from '../side-blocks-tour/side-blocks-tour';

/** A button at the edge of the screen. It opens the blocks that are beside the page on the site. */
@Component({
  selector: 'core-block-side-blocks-button',
  templateUrl: './side-blocks-button.html',
  styleUrl: './side-blocks-button.scss',
  standalone: false,
})
export class CoreBlockSideBlocksButtonComponent implements OnDestroy {
  /** "course" for the blocks of a course, "user" for those of a page of the user. */
  @Input() contextLevel = '';
  /** Id of that course or user. */
  @Input() instanceId?: number;
  /** The site's name for the user's page. */
  @Input() myDashboardPage?: string;

  readonly userTour: CoreUserTourDirectiveOptions = {
    id: 'side-blocks-button',
    component: CoreBlockSideBlocksTourComponent,
    side: 'start',
    alignment: 'center',
    after: 'user-menu',
    afterTimeout: 1000,
    getFocusedElement: (handle) => handle.shadowRoot?.querySelector('button') ?? handle,
  };

  private readonly slotted = CoreDom.slotOnContent(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);

  ngOnDestroy(): void {
    this.slotted.cancel();
  }

  async openBlocks(): Promise<void> {
    const { contextLevel, instanceId, myDashboardPage } = this;
    await CoreDomUtils.openSideModal({
      component: CoreBlockSideBlocksComponent,
      componentProps: { contextLevel, instanceId, myDashboardPage },
      htmlAttributes: { 'aria-label': Translate.instant('core.block.opendrawerblocks') },
    });
  }
}

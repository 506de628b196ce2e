import { Component, ElementRef, inject } from '@angular/core';
import { CoreBlockBaseComponent } from '../../classes/base-block-component';

/** A block whose content is shown as the HTML that the site sends. */
@Component({
  selector: 'core-block-pre-rendered',
  templateUrl: './pre-rendered-block.html',
  styleUrl: './pre-rendered-block.scss',
  standalone: false,
})
export class CoreBlockPreRenderedComponent extends CoreBlockBaseComponent {
  courseId?: number;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    super('CoreBlockPreRenderedComponent');
  }

  override async ngOnInit(): Promise<void> {
    this.courseId = this.contextLevel === 'course' ? this.instanceId : undefined;
    this.fetchContentDefaultError = `Error getting ${this.block?.contents?.title || 'block'} data.`;
    await super.ngOnInit();
    this.element.id = `block-${this.block?.instanceid}`; // links on the site refer to blocks by this id
  }
}

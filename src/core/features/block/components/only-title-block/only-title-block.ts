import { Component } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreBlockBaseComponent } from '../../classes/base-block-component';

/** A block for which the app has a page of its own. It only shows its title, which opens that page. */
@Component({ selector: 'core-block-only-title', templateUrl: './only-title-block.html', standalone: false })
export class CoreBlockOnlyTitleComponent extends CoreBlockBaseComponent {
  constructor() {
    super('CoreBlockOnlyTitleComponent');
  }

  override async ngOnInit(): Promise<void> {
    this.fetchContentDefaultError = `Error getting ${this.block?.contents?.title || 'block'} data.`;
    await super.ngOnInit();
  }

  async gotoBlock(): Promise<void> {
    if (!this.link) return;
    await CoreNavigator.navigateToSitePath(this.link, {
      ...this.navOptions,
      ...(this.linkParams && { params: this.linkParams }),
    });
  }
}

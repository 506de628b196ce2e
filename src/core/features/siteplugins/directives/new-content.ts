import { Directive, ElementRef, inject, Input } from '@angular/core';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { addFormData } from '../classes/form-data';
import { openNewContent } from '../classes/open-content';
import { CoreSitePluginsPluginContentComponent } from '../components/plugin-content/plugin-content';
import { CoreSitePlugins } from '../services/siteplugins';
import type { CoreSitePluginsArgs, CoreSitePluginsFlag, CoreSitePluginsUseOtherData } from '../types';

/**
 * Opens other content of the plugin when the element is tapped:
 *
 * ```html
 * <ion-item button core-site-plugins-new-content method="details" title="Details" [args]="{ id: 1 }">More</ion-item>
 * ```
 */
@Directive({ selector: '[core-site-plugins-new-content]', host: { '(click)': 'onClick($event)' }, standalone: false })
export class CoreSitePluginsNewContentDirective {
  @Input() component?: string;
  @Input() method?: string;
  @Input() args?: CoreSitePluginsArgs;
  @Input() title?: string;
  /** Whether it takes the place of the content around. */
  @Input() samePage?: CoreSitePluginsFlag;
  /** Names of other data of the content to add to the arguments; with any other value, all. */
  @Input() useOtherData?: CoreSitePluginsUseOtherData;
  /** Name of a form whose fields are added as well. */
  @Input() form?: string;
  /** Values for the template; true for those of the content around. */
  @Input() jsData?: Record<string, unknown> | boolean;
  @Input() preSets?: CoreSiteWSPreSets;
  /** Whether the new page can be pulled down. */
  @Input() ptrEnabled?: CoreSitePluginsFlag;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly parentContent = inject(CoreSitePluginsPluginContentComponent, { optional: true });

  async onClick(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const { args = {}, parentContent, useOtherData, form } = this;
    const { component, method, title, samePage, jsData, preSets, ptrEnabled } = this;
    const own = parentContent ? CoreSitePlugins.loadOtherDataInArgs(args, parentContent.otherData, useOtherData) : args;
    await openNewContent(
      { component, method, title, samePage, jsData, preSets, ptrEnabled },
      addFormData(own, form, this.element),
      parentContent,
    );
  }
}

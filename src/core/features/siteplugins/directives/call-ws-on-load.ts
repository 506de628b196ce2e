import { Directive } from '@angular/core';
import { CoreSitePluginsCallWSBaseDirective } from './call-ws-base';

/**
 * Calls a web service as soon as the element is there:
 *
 * ```html
 * <span core-site-plugins-call-ws-on-load name="mod_x_view" [params]="{ id: 1 }" (onSuccess)="seen = true"></span>
 * ```
 */
@Directive({ selector: '[core-site-plugins-call-ws-on-load]', standalone: false })
export class CoreSitePluginsCallWSOnLoadDirective extends CoreSitePluginsCallWSBaseDirective {
  override ngOnInit(): void {
    super.ngOnInit();
    this.callWS().catch(() => undefined); // reported already
  }

  protected override wsCallSuccess(): void {
    // nothing to do: the template gets the answer from `onSuccess`
  }
}

import { Component, ElementRef, inject, Input, type OnChanges, SecurityContext } from '@angular/core';
import { CoreTextUtils } from '@/core/services/text-utils';
import { DomSanitizer, Translate } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { CoreIcons } from '@/core/singletons/icons';

/**
 * Technical details of an error, which the user can open. The styles are in the global style sheet, as the same markup
 * is also used in alerts.
 */
@Component({ selector: 'core-error-info', template: '', standalone: false })
export class CoreErrorInfoComponent implements OnChanges {
  /** May contain HTML. */
  @Input() errorDetails?: string;
  @Input() errorCode?: string;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /**
   * The HTML of the details.
   *
   * @param errorDetails May come from any server whose address somebody has typed, so dangerous HTML is removed.
   */
  static render(errorDetails: string, errorCode?: string): string {
    const toggleId = CoreForms.uniqueId('error-info-toggle');
    const details = DomSanitizer.sanitize(SecurityContext.HTML, errorDetails) ?? '';
    const code = errorCode && Translate.instant('core.errorcode', { errorCode: CoreTextUtils.escapeHTML(errorCode) });
    const icon = (name: string): string =>
      `<ion-icon src="${CoreIcons.getIconSrc('font-awesome', 'solid', name)}" aria-hidden="true"></ion-icon>`;

    return `
      <div class="core-error-info">
        <input id="${toggleId}" type="checkbox" class="core-error-info--checkbox" aria-label="${Translate.instant('core.errordetailsshow')}">
        ${code ? `<div class="core-error-info--code"><strong>${code}</strong></div>` : ''}
        <div class="core-error-info--details"><p>${details}</p></div>
        <label for="${toggleId}" class="core-error-info--toggle" aria-hidden="true">
          <span class="core-error-info--hide-content">${Translate.instant('core.errordetailshide')} ${icon('chevron-up')}</span>
          <span class="core-error-info--show-content">${Translate.instant('core.errordetailsshow')} ${icon('chevron-down')}</span>
        </label>
      </div>`;
  }

  ngOnChanges(): void {
    this.element.innerHTML = CoreErrorInfoComponent.render(this.errorDetails ?? '', this.errorCode);
  }
}

/*
 * Gives the template the assessment and the places for its answers through `jsData`, then passes
 * the handler name for `strategy` to the inherited `getHandlerData`. It does so once, at init,
 * with the inputs as they are then.
 */
import { Component, Input, type OnInit } from '@angular/core';
import { AddonWorkshopAssessmentStrategyDelegate } from '@/addons/mod/workshop/services/assessment-strategy-delegate';
import type {
  AddonModWorkshopAssessment,
  AddonModWorkshopFieldErrors,
  AddonModWorkshopSelectedValue,
} from '@/addons/mod/workshop/types';
import { COMPILE_INIT_TEMPLATE, CoreSitePluginsCompileInitComponent } from '../../classes/compile-init-component';

/** The form of a way of grading in workshops that a plugin brings. */
@Component({
  selector: 'core-siteplugins-workshop-assessment-strategy',
  template: COMPILE_INIT_TEMPLATE,
  standalone: false,
})
export class CoreSitePluginsWorkshopAssessmentStrategyComponent
  extends CoreSitePluginsCompileInitComponent
  implements OnInit
{
  @Input() workshopId = 0;
  @Input() assessment?: AddonModWorkshopAssessment;
  @Input() edit = false;
  /** Takes what the user chooses. */
  @Input() selectedValues: AddonModWorkshopSelectedValue[] = [];
  @Input() fieldErrors: AddonModWorkshopFieldErrors = {};
  @Input() strategy = '';
  @Input() moduleId = 0;
  @Input() courseId?: number;

  ngOnInit(): void {
    const { workshopId, assessment, edit, selectedValues, fieldErrors, strategy } = this;
    // `selectedValues` and `fieldErrors` must stay the same objects: what the template writes into
    // them reaches whoever bound them, which a copy would prevent. `assessment` can be undefined
    // here, as nothing stops the lookup without one.
    Object.assign(this.jsData, { workshopId, assessment, edit, selectedValues, fieldErrors, strategy });
    this.getHandlerData(AddonWorkshopAssessmentStrategyDelegate.getHandlerName(strategy));
  }
}

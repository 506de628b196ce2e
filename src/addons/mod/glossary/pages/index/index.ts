import { Component } from '@angular/core';
import {
  CoreCourseModuleMainActivityPage,
  splitActivityPageTemplate,
} from '@/core/features/course/classes/main-activity-page';
import { AddonModGlossaryIndexComponent } from '../../components/index/index';

/** The page of a glossary. */
@Component({
  selector: 'page-addon-mod-glossary-index',
  template: splitActivityPageTemplate('addon-mod-glossary-index'),
  standalone: false,
})
export class AddonModGlossaryIndexPage extends CoreCourseModuleMainActivityPage<AddonModGlossaryIndexComponent> {}

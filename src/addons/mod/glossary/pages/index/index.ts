import { Component } from '@angular/core';
import { CoreCourseModuleMainActivityPage } from '@/core/features/course/classes/main-activity-page';
import { AddonModGlossaryIndexComponent } from '../../components/index/index';

/** The page of a glossary. */
@Component({ selector: 'page-addon-mod-glossary-index', templateUrl: './index.html', standalone: false })
export class AddonModGlossaryIndexPage extends CoreCourseModuleMainActivityPage<AddonModGlossaryIndexComponent> {}

/*
 * Wires the app's core together: the feature modules, the HTTP interceptor, the site schemas and
 * the start-up initializers.
 */
import { HTTP_INTERCEPTORS } from '@angular/common/http';
import { ApplicationInitStatus, NgModule } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreFeaturesModule } from '@/core/features/features.module';
import { CoreInterceptor } from '@/core/services/ws/interceptor';
import { CORE_SCHEMAS } from '@/core/site-schemas';
import { CoreApplicationInitStatus } from '@/core/start-up/init-status';
import { getInitializerProviders } from '@/core/start-up/steps';

/**
 * The entries with multi add to the list under their token, while CoreApplicationInitStatus takes
 * the place of Angular's own ApplicationInitStatus class.
 */
@NgModule({
  imports: [CoreFeaturesModule],
  providers: [
    { provide: HTTP_INTERCEPTORS, useClass: CoreInterceptor, multi: true },
    { provide: ApplicationInitStatus, useClass: CoreApplicationInitStatus },
    { provide: CORE_SITE_SCHEMAS, useValue: CORE_SCHEMAS, multi: true },
    ...getInitializerProviders(),
  ],
})
export class CoreModule {}

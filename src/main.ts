import { enableProdMode, provideZoneChangeDetection } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';
import { AppModule } from '@/app/app.module';
import { loadFirstPages } from '@/app/first-pages';
import { CoreConstants } from '@/core/constants';
import { passOnOpenedUrl, takeDatabases } from '@/device';

if (CoreConstants.BUILD.isProduction) enableProdMode();

/** Several changes of one moment are drawn at once. */
const changeDetection = provideZoneChangeDetection({ eventCoalescing: true, runCoalescing: true });

loadFirstPages();
passOnOpenedUrl()
  .then(takeDatabases)
  .then(() => platformBrowser().bootstrapModule(AppModule, { applicationProviders: [changeDetection] }))
  .catch((error: unknown) => console.error(error));

import { enableProdMode, provideZoneChangeDetection } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';
import { AppModule } from '@/app/app.module';
import { loadFirstPages } from '@/app/first-pages';
import { CoreConstants } from '@/core/constants';
import { passOnOpenedUrl, takeDatabases } from '@/device';

if (CoreConstants.BUILD.isProduction) enableProdMode();

loadFirstPages();
passOnOpenedUrl()
  .then(takeDatabases)
  .then(() => platformBrowser().bootstrapModule(AppModule, { applicationProviders: [provideZoneChangeDetection()] }))
  .catch((error: unknown) => console.error(error));

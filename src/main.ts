import { enableProdMode, provideZoneChangeDetection } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';
import { AppModule } from '@/app/app.module';
import { FIRST_ICONS } from '@/app/first-icons';
import { loadFirstPages } from '@/app/first-pages';
import { CoreConstants } from '@/core/constants';
import { includeIcons } from '@/core/directives/icon';
import { passOnOpenedUrl, takeDatabases } from '@/device';

if (CoreConstants.BUILD.isProduction) enableProdMode();

// Nobody but the writer of a text has a reason to show the app in a frame: to lead the user's taps, or to hand it an
// address.
if (window === window.top) {
  includeIcons(FIRST_ICONS);
  loadFirstPages();
  passOnOpenedUrl()
    .then(takeDatabases)
    .then(() => platformBrowser().bootstrapModule(AppModule, { applicationProviders: [provideZoneChangeDetection()] }))
    .catch((error: unknown) => console.error(error));
}

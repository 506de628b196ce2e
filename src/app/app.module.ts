import { provideHttpClient, withInterceptorsFromDi } from '@angular/common/http';
import { NgModule } from '@angular/core';
import { BrowserModule } from '@angular/platform-browser';
import { provideAnimationsAsync } from '@angular/platform-browser/animations/async';
import { RouteReuseStrategy } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { AddonsModule } from '@/addons/addons.module';
import { CoreModule } from '@/core/core.module';
import { IonicModule, IonicRouteStrategy } from '@/core/ionic';
import { deviceProfile } from '@/device';
import { AppRoutingModule } from './app-routing.module';
import { AppComponent } from './app.component';

@NgModule({
  imports: [
    BrowserModule,
    IonicModule.forRoot({
      // the look follows the device that the app plays, not only the user agent
      platform: { ios: () => deviceProfile() === 'ios', android: () => deviceProfile() === 'android' },
      hardwareBackButton: true,
      innerHTMLTemplatesEnabled: true,
    }),
    AppRoutingModule,
    CoreModule,
    AddonsModule,
  ],
  declarations: [AppComponent],
  providers: [
    provideHttpClient(withInterceptorsFromDi()),
    provideAnimationsAsync(),
    provideTranslateService(),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
  ],
  bootstrap: [AppComponent],
})
export class AppModule {}

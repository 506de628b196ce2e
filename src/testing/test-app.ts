import { provideHttpClient } from '@angular/common/http';
import {
  Compiler,
  inject,
  Injector,
  provideEnvironmentInitializer,
  provideZoneChangeDetection,
  ɵflushModuleScopingQueueAsMuchAsPossible as scopeModules,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideNoopAnimations } from '@angular/platform-browser/animations';
import { ConfigToken } from '@ionic/angular/common';
import {
  provideTranslateCompiler,
  provideTranslateService,
  TranslateLoader,
  type TranslationObject,
} from '@ngx-translate/core';
import { of } from 'rxjs';
import { AddonQbehaviourModule } from '@/addons/qbehaviour/qbehaviour.module';
import { AddonQtypeModule } from '@/addons/qtype/qtype.module';
import { AngularDelegate, IonicModule } from '@/core/ionic';
import { CustomTranslateCompiler } from '@/core/services/lang/translate-compiler';
import { setSingletonsInjector } from '@/core/singletons';

let texts: Promise<TranslationObject> | undefined;

/** Ends the app of a test. */
export function endTestApp(): void {
  // for modules that were loaded during the test: the reset forgets them, and their templates would not find their
  // components later
  scopeModules();
  TestBed.resetTestingModule();
}

/** Sets up what every test has of the app. */
export async function configureTestApp(): Promise<void> {
  const english = await (texts ??= fetch('/assets/lang/en.json').then(
    (answer) => answer.json() as Promise<TranslationObject>,
  ));
  TestBed.configureTestingModule({
    imports: [IonicModule, AddonQbehaviourModule, AddonQtypeModule],
    providers: [
      provideZoneChangeDetection(),
      // must be set here already, as start-up steps run before the test bed is ready
      provideEnvironmentInitializer(() => setSingletonsInjector(inject(Injector))),
      provideHttpClient(),
      provideNoopAnimations(),
      provideTranslateService({
        lang: 'en',
        loader: { provide: TranslateLoader, useValue: { getTranslation: () => of({ ...english }) } },
        compiler: provideTranslateCompiler(CustomTranslateCompiler),
      }),
      AngularDelegate,
      { provide: ConfigToken, useValue: {} },
      // the compiler of the test bed would keep templates that have failed, and use them again
      { provide: Compiler, useFactory: () => new Compiler() },
    ],
  });
  setSingletonsInjector({ get: (token: never) => TestBed.inject(token) });
}

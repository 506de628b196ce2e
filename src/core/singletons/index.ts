/*
 * Offers services of the framework, the UI kit and the device as constants, for code that has no
 * injector at hand. Each constant is a proxy that asks the shared root injector on first access
 * and keeps the answer until another injector is set. Importing this module therefore creates no
 * service, but using a constant before `setSingletonsInjector` throws.
 */
import { HttpClient } from '@angular/common/http';
import { ApplicationInitStatus, type Injector, NgZone, type ProviderToken } from '@angular/core';
import { DomSanitizer as DomSanitizerService } from '@angular/platform-browser';
import { Router as RouterService } from '@angular/router';
import { type InterpolationParameters, TranslateService } from '@ngx-translate/core';
import {
  ActionSheetController as ActionSheetControllerService,
  AlertController as AlertControllerService,
  GestureController as GestureControllerService,
  LoadingController as LoadingControllerService,
  ModalController as ModalControllerService,
  PopoverController as PopoverControllerService,
  ToastController as ToastControllerService,
} from '@/core/ionic';
import {
  APP_LIFE,
  BADGE,
  CAMERA,
  CLIPBOARD,
  DEVICE_CALENDAR,
  DEVICE_INFO,
  DIAGNOSTICS,
  FILE_CHOOSER,
  FILE_OPENER,
  IN_APP_BROWSER,
  KESTRO_APP,
  KEYBOARD,
  LOCAL_NOTIFICATIONS,
  MEDIA_CAPTURE,
  NATIVE_HTTP,
  NETWORK,
  POSITION,
  PUSH,
  QR_SCANNER,
  SPLASH_SCREEN,
  SQL_ENGINE,
  SYSTEM_BARS,
  SYSTEM_BROWSER,
} from '@/device';

let injector: Injector | undefined;

/** Sets the root injector. The singletons below can only be used after that. */
export function setSingletonsInjector(value: Injector | undefined): void {
  // Proxies are not told of the change. Each one compares its `owner` with this value at the next
  // access and then looks its service up again.
  injector = value;
}

/** The root injector. */
export function getSingletonsInjector(): Injector {
  // Also reached after the injector was set back to undefined, so a service that a proxy still
  // holds is not handed out any more.
  if (!injector) throw new Error('The injector is not ready yet');
  return injector;
}

/**
 * An object that passes all calls on to a service of the current root injector. It is looked up at each call, as each
 * test has an injector of its own.
 */
export function makeSingletonProxy<T extends object>(token: ProviderToken<T>): T {
  // Kept per proxy, and valid only as long as `owner` is the current injector.
  let found: T | undefined;
  let owner: Injector | undefined;
  const service = (): T => {
    // Before the first lookup `owner` and `injector` can both be undefined and thus equal. Without
    // the check of `found`, the result would be undefined instead of the error.
    if (!found || owner !== injector) {
      owner = getSingletonsInjector();
      found = owner.get(token);
    }
    return found;
  };
  // The target stays empty, so only operations with a trap here reach the service. `Object.keys`,
  // for example, sees the empty object.
  return new Proxy({} as T, {
    get: (_, name) => {
      const target = service();
      // The last argument makes getters run with the service as `this` instead of the proxy, which
      // private fields require.
      const value: unknown = Reflect.get(target, name, target);
      // A method called on the proxy would otherwise get the proxy as `this`. Binding makes a new
      // function at each read, so two reads of the same method are not equal.
      return typeof value === 'function' ? value.bind(target) : value;
    },
    set: (_, name, value) => Reflect.set(service(), name, value),
    has: (_, name) => name in service(),
    // Lets `instanceof` work with the class of the service. A proxy may answer a foreign prototype
    // because its target is extensible.
    getPrototypeOf: () => Reflect.getPrototypeOf(service()),
  });
}

// Services of the framework and the UI kit.
export const ApplicationInit = makeSingletonProxy(ApplicationInitStatus);
export const Zone = makeSingletonProxy(NgZone);
export const Router = makeSingletonProxy(RouterService);
/** The library declares `any` for texts. This says that they are strings. */
export const Translate: Omit<TranslateService, 'instant'> & {
  /**
   * Narrows the type only; nothing is converted at run time.
   */
  instant(key: string, parameters?: InterpolationParameters): string;
} = makeSingletonProxy(TranslateService);
export const DomSanitizer = makeSingletonProxy(DomSanitizerService);
export const Http = makeSingletonProxy(HttpClient);
export const ActionSheetController = makeSingletonProxy(ActionSheetControllerService);
export const AlertController = makeSingletonProxy(AlertControllerService);
export const GestureController = makeSingletonProxy(GestureControllerService);
export const LoadingController = makeSingletonProxy(LoadingControllerService);
export const ModalController = makeSingletonProxy(ModalControllerService);
export const PopoverController = makeSingletonProxy(PopoverControllerService);
export const ToastController = makeSingletonProxy(ToastControllerService);

// Services of the device.
export const AppLife = makeSingletonProxy(APP_LIFE);
/**
 * The device's services are found by tokens instead of framework classes, and the type of each
 * constant follows from its token.
 */
export const Badge = makeSingletonProxy(BADGE);
export const Camera = makeSingletonProxy(CAMERA);
export const Clipboard = makeSingletonProxy(CLIPBOARD);
export const Device = makeSingletonProxy(DEVICE_INFO);
export const DeviceCalendar = makeSingletonProxy(DEVICE_CALENDAR);
export const Diagnostics = makeSingletonProxy(DIAGNOSTICS);
export const FileChooser = makeSingletonProxy(FILE_CHOOSER);
export const FileOpener = makeSingletonProxy(FILE_OPENER);
export const InAppBrowser = makeSingletonProxy(IN_APP_BROWSER);
export const KestroApp = makeSingletonProxy(KESTRO_APP);
export const Keyboard = makeSingletonProxy(KEYBOARD);
export const LocalNotifications = makeSingletonProxy(LOCAL_NOTIFICATIONS);
export const MediaCapture = makeSingletonProxy(MEDIA_CAPTURE);
export const NativeHttp = makeSingletonProxy(NATIVE_HTTP);
export const NetworkConnection = makeSingletonProxy(NETWORK);
export const Position = makeSingletonProxy(POSITION);
export const Push = makeSingletonProxy(PUSH);
export const QRScanner = makeSingletonProxy(QR_SCANNER);
export const SplashScreen = makeSingletonProxy(SPLASH_SCREEN);
export const SqlEngine = makeSingletonProxy(SQL_ENGINE);
export const SystemBars = makeSingletonProxy(SYSTEM_BARS);
export const SystemBrowser = makeSingletonProxy(SYSTEM_BROWSER);

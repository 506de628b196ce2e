import { HttpClient } from '@angular/common/http';
import { ApplicationInitStatus, type Injector, NgZone, type ProviderToken } from '@angular/core';
import { DomSanitizer as DomSanitizerService } from '@angular/platform-browser';
import { Router as RouterService } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import {
  ActionSheetController as ActionSheetControllerService,
  AlertController as AlertControllerService,
  AngularDelegate as AngularDelegateService,
  GestureController as GestureControllerService,
  LoadingController as LoadingControllerService,
  ModalController as ModalControllerService,
  PopoverController as PopoverControllerService,
  ToastController as ToastControllerService,
} from '@/core/ionic';

let injector: Injector | undefined;

/** Hands over the root injector. Singletons work from then on. */
export function setSingletonsInjector(value: Injector | undefined): void {
  injector = value;
}

/** The root injector. */
export function getSingletonsInjector(): Injector {
  if (!injector) throw new Error('The injector is not ready yet');
  return injector;
}

/** A stand-in that looks its service up at each use, so that a test or a site can replace it. */
export function makeSingletonProxy<T extends object>(token: ProviderToken<T>): T {
  const service = (): T => getSingletonsInjector().get(token);
  return new Proxy({} as T, {
    get: (_, name) => {
      const target = service(), value: unknown = Reflect.get(target, name, target);
      return typeof value === 'function' ? value.bind(target) : value;
    },
    set: (_, name, value) => Reflect.set(service(), name, value),
    has: (_, name) => name in service(),
    getPrototypeOf: () => Reflect.getPrototypeOf(service()),
  });
}

// Services of the framework and the UI kit.
export const ApplicationInit = makeSingletonProxy(ApplicationInitStatus);
export const Zone = makeSingletonProxy(NgZone);
export const Router = makeSingletonProxy(RouterService);
export const Translate = makeSingletonProxy(TranslateService);
export const DomSanitizer = makeSingletonProxy(DomSanitizerService);
export const Http = makeSingletonProxy(HttpClient);
export const ActionSheetController = makeSingletonProxy(ActionSheetControllerService);
export const AlertController = makeSingletonProxy(AlertControllerService);
export const AngularDelegate = makeSingletonProxy(AngularDelegateService);
export const GestureController = makeSingletonProxy(GestureControllerService);
export const LoadingController = makeSingletonProxy(LoadingControllerService);
export const ModalController = makeSingletonProxy(ModalControllerService);
export const PopoverController = makeSingletonProxy(PopoverControllerService);
export const ToastController = makeSingletonProxy(ToastControllerService);

import type { AbstractControl } from '@angular/forms';
import {
  catchError,
  combineLatest,
  defer,
  firstValueFrom,
  mergeMap,
  type Observable,
  type OperatorFunction,
  of,
  startWith,
  type Subscription,
} from 'rxjs';
import { nextTick } from '@/core/services/utils/promises';

type ValuesOf<Sources extends readonly unknown[]> = {
  [Index in keyof Sources]: Sources[Index] extends Observable<infer Value> ? Value : never;
};

/** Helpers on reactive streams. */
export class CoreRxUtils {
  /** Answers the first value of a stream. Rejects if the stream fails, or if it ends without a value. */
  static promiseOfFirstValue<T>(observable: Observable<T>): Promise<T> {
    return firstValueFrom(observable);
  }

  /** Makes a stream from an asynchronous function that provides one. The function runs again for each subscriber. */
  static observableFromAsync<T>(getObservable: () => Promise<Observable<T>>): Observable<T> {
    return defer(getObservable).pipe(mergeMap((observable) => observable));
  }

  /** The same stream, but instead of failing it emits a default value and ends. */
  static defaultOnError<T, Default = T>(observable: Observable<T>, defaultValue: Default): Observable<T | Default> {
    return observable.pipe(catchError(() => of(defaultValue)));
  }

  /** Emits the latest values of all streams, as soon as each of them has emitted one. */
  static combineWhenAllReady<Sources extends readonly Observable<unknown>[]>(
    ...observables: Sources
  ): Observable<ValuesOf<Sources>> {
    return combineLatest(observables) as unknown as Observable<ValuesOf<Sources>>;
  }

  /** Emits the current value of a form control, and then each new one. */
  static controlValueStream<T>(control: AbstractControl<T>): Observable<T> {
    return defer(() => control.valueChanges.pipe(startWith(control.value)));
  }

  /** Replaces promises in a stream by their values, in the order in which they resolve. */
  static resolvePromises<T>(): OperatorFunction<Promise<T>, T> {
    return mergeMap((promise) => promise);
  }
}

/** Helpers on subscriptions. */
export class CoreSubscriptions {
  /**
   * Waits for whatever comes first from a stream: a value, an error or its end. Only that is reported.
   *
   * @returns Function that ends the subscription.
   */
  static once<T>(
    observable: Observable<T>,
    onSuccess: (value: T) => void,
    onError?: (error: unknown) => void,
    onComplete?: () => void,
  ): () => void {
    let handled = false;
    // the stream may emit a value before `subscribe` has returned, so there may be no subscription to end yet
    const handle =
      <Args extends unknown[]>(callback?: (...args: Args) => void) =>
      (...args: Args): void => {
        if (handled) return;
        handled = true;
        void nextTick().then(() => subscription.unsubscribe());
        callback?.(...args);
      };

    const subscription: Subscription = observable.subscribe({
      next: handle(onSuccess),
      error: handle(onError),
      complete: handle(onComplete),
    });
    return () => subscription.unsubscribe();
  }
}

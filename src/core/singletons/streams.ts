import type { AbstractControl } from '@angular/forms';
import {
  catchError, combineLatest, defer, firstValueFrom, mergeMap, type Observable, type OperatorFunction, of, startWith, type Subscription,
} from 'rxjs';
import { nextTick } from '@/core/services/utils/promises';

type ValuesOf<Sources extends readonly unknown[]> = {
  [Index in keyof Sources]: Sources[Index] extends Observable<infer Value> ? Value : never
};

/** Helpers on reactive streams. */
export class CoreRxUtils {
  /** The first value of a stream. Fails when the stream fails, or ends without one. */
  static promiseOfFirstValue<T>(observable: Observable<T>): Promise<T> {
    return firstValueFrom(observable);
  }

  /** A stream that an asynchronous function provides. The function runs at each subscription. */
  static observableFromAsync<T>(getObservable: () => Promise<Observable<T>>): Observable<T> {
    return defer(getObservable).pipe(mergeMap((observable) => observable));
  }

  /** The same stream, ending with a default value where it would fail. */
  static defaultOnError<T, Default = T>(observable: Observable<T>, defaultValue: Default): Observable<T | Default> {
    return observable.pipe(catchError(() => of(defaultValue)));
  }

  /** The latest values of all streams, from the moment when each has given one. */
  static combineWhenAllReady<Sources extends readonly Observable<unknown>[]>(...observables: Sources): Observable<ValuesOf<Sources>> {
    return combineLatest(observables) as unknown as Observable<ValuesOf<Sources>>;
  }

  /** The value of a form control: the present one, then every change. */
  static controlValueStream<T>(control: AbstractControl<T>): Observable<T> {
    return defer(() => control.valueChanges.pipe(startWith(control.value)));
  }

  /** Turns promises into their values, in the order in which they settle. */
  static resolvePromises<T>(): OperatorFunction<Promise<T>, T> {
    return mergeMap((promise) => promise);
  }
}

/** Helpers on subscriptions. */
export class CoreSubscriptions {
  /**
   * Listens to the first event of a stream: a value, its failure or its end.
   *
   * @returns Ends the subscription at once.
   */
  static once<T>(
    observable: Observable<T>,
    onSuccess: (value: T) => void,
    onError?: (error: unknown) => void,
    onComplete?: () => void,
  ): () => void {
    let handled = false;
    // a stream may answer before the subscription exists, therefore it ends a moment later
    const handle = <Args extends unknown[]>(callback?: (...args: Args) => void) => (...args: Args): void => {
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

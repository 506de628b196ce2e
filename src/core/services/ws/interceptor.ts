import type { HttpEvent, HttpHandler, HttpInterceptor, HttpRequest } from '@angular/common/http';
import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { type FormSource, toFormFields } from '@/protocol';

/** Sends the records that the app posts as form fields, which is what sites read. */
@Injectable()
export class CoreInterceptor implements HttpInterceptor {
  /**
   * Writes a record as form fields.
   *
   * @param withEmpty Whether members without a value are sent as empty fields, as a form on a page would.
   */
  static serialize(data: object, withEmpty = false): string {
    const fields = data as Record<string, FormSource>;
    if (!withEmpty) return toFormFields(fields).toString();

    return toFormFields(Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, value ?? '']))).toString();
  }

  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    if (!isRecord(request.body)) return next.handle(request);

    return next.handle(request.clone({
      body: CoreInterceptor.serialize(request.body),
      setHeaders: { 'Content-Type': 'application/x-www-form-urlencoded;charset=UTF-8' },
    }));
  }
}

/** Whether a body is a plain record, not an object that knows itself how to be sent. */
function isRecord(body: unknown): body is object {
  return typeof body === 'object' && body !== null && [Object.prototype, null].includes(Object.getPrototypeOf(body) as object | null);
}

import type { HttpEvent, HttpHandler, HttpInterceptor, HttpRequest } from '@angular/common/http';
import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { type FormSource, toFormFields } from '@/protocol';

/** Converts the objects that the app sends to form fields, as sites only read these. */
@Injectable()
export class CoreInterceptor implements HttpInterceptor {
  /**
   * Writes a record as form fields.
   *
   * @param withEmpty Whether properties without a value are sent as empty fields, as a form in a page would do.
   */
  static serialize(data: object, withEmpty = false): string {
    const fields = data as Record<string, FormSource>;
    if (!withEmpty) return toFormFields(fields).toString();

    return toFormFields(
      Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, value ?? ''])),
    ).toString();
  }

  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    if (!isRecord(request.body)) return next.handle(request);

    return next.handle(
      request.clone({
        body: CoreInterceptor.serialize(request.body),
        setHeaders: { 'Content-Type': 'application/x-www-form-urlencoded;charset=UTF-8' },
      }),
    );
  }
}

/** Whether a body is a simple object. Others, such as `FormData`, can be sent unchanged. */
function isRecord(body: unknown): body is object {
  return (
    typeof body === 'object' &&
    body !== null &&
    [Object.prototype, null].includes(Object.getPrototypeOf(body) as object | null)
  );
}

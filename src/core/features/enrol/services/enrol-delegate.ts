import { Injectable } from '@angular/core';
import { CoreDelegate } from '@/core/classes/delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEnrolAction } from '../constants';
import type { CoreEnrolAccessResult, CoreEnrolHandler, CoreEnrolIconRecord, CoreEnrolMethodRecord } from '../types';

export { CoreEnrolAction } from '../constants';
export type * from '../types';

/** Finds the handler for each type of enrolment. */
@Injectable({ providedIn: 'root' })
export class CoreEnrolDelegateService extends CoreDelegate<CoreEnrolHandler> {
  protected override handlerNameProperty = 'type';
  protected override featurePrefix = 'CoreEnrolDelegate_';

  constructor() {
    super('CoreEnrolDelegate');
  }

  isEnrolSupported(type: string): boolean {
    return this.hasHandler(type, true);
  }

  getEnrolmentAction(type: string): CoreEnrolAction {
    return this.getHandler(type, true)?.enrolmentAction ?? CoreEnrolAction.NOT_SUPPORTED;
  }

  async getInfoIcons(type: string, courseId: number): Promise<CoreEnrolIconRecord[]> {
    return (
      (await this.executeFunctionOnEnabled<Promise<CoreEnrolIconRecord[]>>(type, 'getInfoIcons', [courseId])) ?? []
    );
  }

  /** Enrols the user after asking for everything that is needed. Answers whether the user is enrolled now. */
  async enrol(method: CoreEnrolMethodRecord): Promise<boolean> {
    return (await this.call<boolean>('enrol', method)) ?? false;
  }

  async canAccess(method: CoreEnrolMethodRecord): Promise<CoreEnrolAccessResult> {
    return (await this.call<CoreEnrolAccessResult>('canAccess', method)) ?? { canAccess: false };
  }

  /** Asks the user for what guests have to enter. Answers whether the user may enter the course now. */
  async validateAccess(method: CoreEnrolMethodRecord): Promise<boolean> {
    return (await this.call<boolean>('validateAccess', method)) ?? false;
  }

  async invalidate(method: CoreEnrolMethodRecord): Promise<void> {
    await this.call('invalidate', method);
  }

  /** Calls a method that only some types of enrolment have. */
  private async call<Result>(operation: string, method: CoreEnrolMethodRecord): Promise<Result | undefined> {
    return this.executeFunctionOnEnabled<Promise<Result>>(method.type, operation as keyof CoreEnrolHandler, [method]);
  }
}

export const CoreEnrolDelegate = makeSingletonProxy(CoreEnrolDelegateService);

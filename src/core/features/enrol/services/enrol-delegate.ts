import { Injectable } from '@angular/core';
import { CoreDelegate } from '@/core/classes/delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEnrolAction } from '../constants';
import type { CoreEnrolAccessResult, CoreEnrolHandler, CoreEnrolIconRecord, CoreEnrolMethodRecord } from '../types';

export { CoreEnrolAction } from '../constants';
export type * from '../types';

/** Knows which types of enrolment the app can do something with, and what. */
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
    return await this.executeFunctionOnEnabled<Promise<CoreEnrolIconRecord[]>>(type, 'getInfoIcons', [courseId]) ?? [];
  }

  /** Enrols the user, with all that he has to be asked. Answers whether he is in now. */
  async enrol(method: CoreEnrolMethodRecord): Promise<boolean> {
    return await this.call<boolean>('enrol', method) ?? false;
  }

  async canAccess(method: CoreEnrolMethodRecord): Promise<CoreEnrolAccessResult> {
    return await this.call<CoreEnrolAccessResult>('canAccess', method) ?? { canAccess: false };
  }

  /** Asks the user for what a guest needs. Answers whether he may go in now. */
  async validateAccess(method: CoreEnrolMethodRecord): Promise<boolean> {
    return await this.call<boolean>('validateAccess', method) ?? false;
  }

  async invalidate(method: CoreEnrolMethodRecord): Promise<void> {
    await this.call('invalidate', method);
  }

  /** Only some types have these operations. */
  private async call<Result>(operation: string, method: CoreEnrolMethodRecord): Promise<Result | undefined> {
    return this.executeFunctionOnEnabled<Promise<Result>>(method.type, operation as keyof CoreEnrolHandler, [method]);
  }
}

export const CoreEnrolDelegate = makeSingletonProxy(CoreEnrolDelegateService);

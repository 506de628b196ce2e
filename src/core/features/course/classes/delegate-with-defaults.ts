import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';

/** A delegate that calls the default handler for each method that a handler doesn't have. */
export abstract class CoreDelegateWithDefaults<
  HandlerType extends CoreDelegateHandler,
> extends CoreDelegate<HandlerType> {
  protected override executeFunctionOnEnabled<Result = unknown>(
    name: string,
    functionName: keyof HandlerType & string,
    params?: readonly unknown[],
  ): Result | undefined {
    return super.executeFunctionOnEnabled<Result>(
      this.hasFunction(name, functionName) ? name : '',
      functionName,
      params,
    );
  }
}

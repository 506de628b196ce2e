import {
  ChangeDetectorRef,
  Component,
  ComponentRef,
  type DoCheck,
  ElementRef,
  inject,
  Input,
  KeyValueDiffers,
  type OnChanges,
  type SimpleChanges,
  type Type,
  ViewChild,
  ViewContainerRef,
} from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreLogger } from '@/core/singletons/logger';

/** Shows a component that is chosen while the app runs. Until there is one, it shows the content of the element. */
@Component({
  selector: 'core-dynamic-component',
  template: '<ng-container #dynamicComponent></ng-container>@if (!instance) { <ng-content></ng-content> }',
  styles: ':host { display: contents; }',
  standalone: false,
})
export class CoreDynamicComponent<ComponentClass = unknown> implements OnChanges, DoCheck {
  /** The class of the component, or an existing component. */
  @Input() component?: Type<ComponentClass> | ComponentRef<ComponentClass> | null;
  /** Values for the component's inputs, by name. */
  @Input() data?: object | null;

  instance?: ComponentClass;

  private readonly logger = CoreLogger.getInstance('CoreDynamicComponent');
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly differ = inject(KeyValueDiffers).find({}).create<string, unknown>();
  private container?: ViewContainerRef;

  @ViewChild('dynamicComponent', { read: ViewContainerRef })
  set dynamicComponent(container: ViewContainerRef) {
    this.container = container;
    // Angular is checking this view right now, so the component is created right after that. This way, a page with
    // hundreds of these elements is also checked only once more.
    void Promise.resolve().then(() => this.createComponent());
  }

  ngOnChanges({ component }: SimpleChanges): void {
    if (!component) return;
    if (this.component) {
      this.createComponent();
    } else {
      this.instance = undefined;
      this.container?.clear();
    }
  }

  ngDoCheck(): void {
    if (!this.instance) return;

    const changes = this.differ.diff((this.data ?? {}) as Record<string, unknown>);
    if (!changes) return;
    Object.assign(this.instance, this.data);
    (this.instance as Partial<OnChanges>).ngOnChanges?.(CoreDomUtils.createChangesFromKeyValueDiff(changes));
  }

  /** Calls a method of the component, if it has one with this name. */
  callComponentMethod<T = unknown>(name: string, ...params: unknown[]): T | undefined {
    const method = (this.instance as Record<string, unknown> | undefined)?.[name];
    return typeof method === 'function' ? (method.apply(this.instance, params) as T) : undefined;
  }

  private createComponent(): boolean {
    if (!this.component || !this.container) return false;
    // another component is only created after this one was removed
    if (this.instance) return true;

    try {
      this.instance =
        this.component instanceof ComponentRef
          ? this.insert(this.component, this.container)
          : this.container.createComponent(this.component).instance;
    } catch (error) {
      this.logger.error('Error creating component', error);
      return false;
    }
    Object.assign(this.instance as object, this.data);
    this.changeDetector.markForCheck();
    return true;
  }

  /**
   * Puts an existing component into the view. It may have the view checked again, or look for elements around itself,
   * so it must be in its place before.
   */
  private insert(component: ComponentRef<ComponentClass>, container: ViewContainerRef): ComponentClass {
    container.insert(component.hostView);
    return Object.assign(component.instance as object, {
      changeDetectorRef: this.changeDetector,
      componentContainer: this.element,
    }) as ComponentClass;
  }
}

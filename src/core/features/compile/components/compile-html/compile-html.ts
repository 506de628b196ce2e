import {
  ChangeDetectorRef,
  Component,
  type ComponentRef,
  type DoCheck,
  EventEmitter,
  inject,
  Input,
  KeyValueDiffers,
  type OnChanges,
  type OnDestroy,
  Output,
  type SimpleChanges,
  type Type,
  ViewChild,
  ViewContainerRef,
} from '@angular/core';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreCompile, TEMPLATE_ERROR } from '../../services/compile';
import { type CoreCompiledTemplate, compileTemplate } from './compiled-template';

/** Shows a template of a site as a component of the running app. */
@Component({
  selector: 'core-compile-html',
  templateUrl: './compile-html.html',
  styles: ':host { display: contents; }',
  standalone: false,
})
export class CoreCompileHtmlComponent implements OnChanges, DoCheck, OnDestroy {
  /** The template. Nothing happens before there is one. */
  @Input() text?: string | null;
  /** Runs with the new component as `this`. */
  @Input() javascript?: string | null;
  /** Becomes members of the component; so does what changes in it later. */
  @Input() jsData?: object | null;
  /** Modules with further elements that the template may use. */
  @Input() extraImports: readonly Type<unknown>[] = [];
  /** What template and script are called in the console, such as "mod_attendance/view_activity". */
  @Input() source?: string;
  /** Makes everything anew when it turns true, even if the template is the same. */
  @Input() forceCompile?: boolean;
  /** The component, before it is shown for the first time. */
  @Output() readonly created = new EventEmitter<CoreCompiledTemplate>();
  /** Whether a template is being compiled. */
  @Output() readonly compiling = new EventEmitter<boolean>();

  isCompiling = false;
  errorMessage = '';
  component?: ComponentRef<CoreCompiledTemplate>;

  @ViewChild('place', { read: ViewContainerRef, static: true }) private place!: ViewContainerRef;

  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly logger = CoreLogger.getInstance('CoreCompileHtmlComponent');
  private readonly differ = inject(KeyValueDiffers).find({}).create<string, unknown>();
  private lastCompilation = 0;
  private lastError = '';

  ngOnChanges({ text, extraImports, forceCompile }: SimpleChanges): void {
    if (text || extraImports || (forceCompile && this.forceCompile)) void this.compile();
  }

  ngDoCheck(): void {
    if (!this.component) return;
    const { instance } = this.component;
    const changes = this.differ.diff((this.jsData ?? {}) as Record<string, unknown>);
    changes?.forEachAddedItem(({ key, currentValue }) => {
      instance[key] = currentValue;
    });
    changes?.forEachChangedItem(({ key, currentValue }) => {
      instance[key] = currentValue;
    });
    this.checkView(this.component);
  }

  ngOnDestroy(): void {
    this.lastCompilation++;
  }

  /** Calls a function of the component, if it has it. */
  callComponentFunction<T = unknown>(name: string, params: readonly unknown[] = []): T | undefined {
    const instance = this.component?.instance;
    const member = instance?.[name];
    return typeof member === 'function' ? (member.apply(instance, params) as T) : undefined;
  }

  private async compile(): Promise<void> {
    const compilation = ++this.lastCompilation;
    // waits until Angular has checked the page around, which must not change during that
    await Promise.resolve();
    if (compilation !== this.lastCompilation) return;
    const { text } = this;
    if (text === undefined || text === null) {
      this.clear();
      return;
    }

    this.isCompiling = true;
    this.compiling.emit(true);
    try {
      const [component, libraries] = await Promise.all([
        compileTemplate(text, this.extraImports, this.source),
        CoreCompile.getLazyLibraries(),
      ]);
      if (compilation === this.lastCompilation) this.create(component, libraries);
    } catch (error) {
      if (compilation !== this.lastCompilation) return;
      this.clear();
      this.errorMessage = error instanceof Error ? error.message : TEMPLATE_ERROR;
    } finally {
      if (compilation === this.lastCompilation) {
        this.isCompiling = false;
        this.compiling.emit(false);
        this.changeDetector.markForCheck();
      }
    }
  }

  private create(type: Type<CoreCompiledTemplate>, libraries: Type<unknown>[]): void {
    this.clear();
    try {
      this.component = this.place.createComponent(type);
    } catch (error) {
      // creating fails for an unknown pipe, for instance
      this.logger.error(`Error creating ${this.source ?? 'template'}`, error);
      this.place.clear();
      throw new Error(TEMPLATE_ERROR, { cause: error });
    }

    const { instance, hostView } = this.component;
    // from now on, only `checkView` checks this template for changes
    hostView.detach();
    CoreCompile.injectLibraries(instance, libraries);
    // takes note of the values, so that only later changes are passed on
    this.differ.diff((this.jsData ?? {}) as Record<string, unknown>);
    Object.assign(instance, this.jsData);
    if (this.javascript) CoreCompile.executeJavascript(instance, this.javascript, this.source);
    this.created.emit(instance);
  }

  /**
   * Checks the template apart from the rest of the app. An error in it would otherwise end Angular's check of the whole
   * app each time, and no page would be updated any more.
   */
  private checkView({ hostView }: ComponentRef<CoreCompiledTemplate>): void {
    try {
      hostView.detectChanges();
      this.errorMessage = this.lastError = '';
    } catch (error) {
      const message = String(error);
      if (message !== this.lastError) this.logger.error(`Error showing ${this.source ?? 'template'}`, error);
      this.lastError = message;
      this.errorMessage = TEMPLATE_ERROR;
    }
  }

  private clear(): void {
    this.component = undefined;
    this.errorMessage = this.lastError = '';
    this.place.clear();
  }
}

import type {
  AddonModDataAccessInfo,
  AddonModDataContents,
  AddonModDataDatabaseRecord,
  AddonModDataEntryContent,
  AddonModDataEntryRecord,
  AddonModDataFieldRecord,
  AddonModDataForm,
  AddonModDataFormValues,
} from '../../types';

/** The data for the components in a template. */
export interface AddonModDataTemplateData {
  database: AddonModDataDatabaseRecord;
  /** Fields by id. */
  fields: Record<number, AddonModDataFieldRecord | undefined>;

  // The next members are for showing entries.
  /** Entries by id. */
  entries?: Record<number, AddonModDataEntryRecord | undefined>;
  access?: AddonModDataAccessInfo;
  /** Name of the activity. */
  title?: string;
  /** Id of the selected group. */
  group?: number;
  gotoEntry?(entryId: number): void;

  // The next members are for forms.
  form?: AddonModDataForm;
  contents?: AddonModDataContents;
  /** The error messages of the site by field id. */
  errors?: Record<number, string | undefined>;
  searchFields?: AddonModDataFormValues;
  onFieldInit?(content: AddonModDataEntryContent): void;
}

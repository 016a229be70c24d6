import { properties, propertyEdits, rebuildFormSchema } from "../document/index.ts";
import { getInitialValueForProperty, isPropertyPathSupported } from "../schema/index.ts";
import { FormService } from "./form-service.ts";

/** What belongs to a property of the form rather than to its controls. */
export class FormSchemaManager extends FormService {
  static readonly isPropertyPathSupported = isPropertyPathSupported;
  static readonly getInitialValueForProperty = getInitialValueForProperty;

  readonly loadForm = this.bind(properties.loadProperties);
  readonly getBoundControls = this.bind(properties.getBoundControls);
  readonly synchronize = this.bind(properties.synchronize);
  readonly addPropertyToPropertyModel = this.bind(properties.addPropertyToPropertyModel);
  readonly getPropertyModel = this.bind(properties.getPropertyModel);
  readonly isPropertyNameInUse = this.bind(properties.isPropertyNameInUse);
  readonly getModelSchemaProperty = this.bind(properties.getModelSchemaProperty);
  readonly findSchemaPropertyObject = this.bind(properties.findFormSchemaProperty);
  readonly getMergedProperty = this.bind(properties.getMergedProperty);
  readonly getSettings = this.bind(properties.getSettings);
  readonly getLocalesOfProperty = this.bind(properties.getLocalesOfProperty);
  readonly isMaskedProperty = this.bind(properties.isMaskedProperty);
  readonly getLocalizedFormSchemaProperty = this.bind(properties.getLocalizedFormSchemaProperty);
  readonly getSnapshot = this.bind(properties.getSnapshot);

  readonly updateProperty = this.bind(propertyEdits.updateProperty);
  readonly renameProperty = this.bind(propertyEdits.renameProperty);
  readonly copyProperty = this.bind(propertyEdits.copyProperty);
  readonly restoreSnapshot = this.bind(propertyEdits.restoreSnapshot);
  readonly takePathsWithLostConstraints = this.bind(propertyEdits.takePathsWithLostConstraints);

  readonly rebuildFormSchema = this.bind(rebuildFormSchema);
}

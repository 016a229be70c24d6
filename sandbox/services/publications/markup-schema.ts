/*
 * Defines the GraphQL schema for reading and saving markups. The resolvers come from the root
 * value of each request, so this module holds types only. Markups are saved as plain JSON but read
 * through listed fields, so a new field can be stored at once but queried only after it is added
 * to the list.
 */
import { buildSchema, GraphQLScalarType, type GraphQLSchema } from "graphql";

/** Fields that any markup may have. Geometry and styles travel as plain JSON. */
const FIELDS = `
  id: String! type: String! version: String source: String page: Int author: String title: String
  tags: JSON exportMetadata: JSON hyperlink: String createdTimeStamp: Float modifiedTimeStamp: Float
  isDirty: Boolean deleted: Boolean parent: String root: String groupId: String category: String
  pageExtents: JSON points: JSON matrix: JSON scale: JSON add: JSON inline: Boolean
  stroke: JSON fill: String color: String rectangles: JSON
  font: String size: Float foregroundColor: String backgroundColor: String
  italic: Boolean bold: Boolean underline: Boolean text: String angle: Float comment: String status: String
  redactionColor: String reasons: JSON adds: JSON peeks: JSON
  takeoffColor: String measureType: String system: String units: String precision: Float takeoff: JSON
  stampName: String stampCategoryName: String stampExtents: JSON stampHeightInches: Float stampToInches: Float
  rasterUri: String imageWidth: Float imageHeight: Float urn: String dataImage: String name: String
  mimeType: String bitDepth: Int byteSize: Int encoding: String
`;

/**
 * GraphQL wants a type to repeat the fields of its interface, hence the shared text in all three.
 * The type resolver returns "Annotation" and "Group" by name, so renaming them here means renaming
 * them there. An error may come without a markup, since an entry without an id can't be
 * identified.
 */
export const markupSchema: GraphQLSchema = buildSchema(`
  scalar JSON
  interface Markup { ${FIELDS} }
  type Annotation implements Markup { ${FIELDS} }
  type Group implements Markup { ${FIELDS} markups: [Markup!]! }

  input PageRange { first: Int! last: Int! }
  input MarkupFilter { source: String! pageRange: PageRange }
  input MarkupInput { filter: MarkupFilter! }
  input SaveMarkupsInput { markups: [JSON!]! }

  type SavedMarkup { id: String! }
  type MarkupError { markup: SavedMarkup error: String! }
  type SaveMarkupsResult { saved: [SavedMarkup!]! errors: [MarkupError!]! }

  type Query {
    markups(source: String!, includeDeleted: Boolean): [Markup!]!
    markupsFiltering(input: MarkupInput): [Markup!]!
  }
  type Mutation { saveMarkups(input: SaveMarkupsInput!): SaveMarkupsResult! }
`);

/**
 * The schema is built from text, so its scalar can only be adjusted afterwards.
 */
const json = markupSchema.getType("JSON");
// Hands out stored values unchanged, whether they are objects, lists or plain values.
if (json instanceof GraphQLScalarType) json.serialize = (value) => value;

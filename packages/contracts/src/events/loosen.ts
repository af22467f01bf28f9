// Lets an older app read what a newer one wrote: a copy of a schema whose records drop the keys they do not know.
import { z } from 'zod';

const { mergeDefs } = z.util;

/**
 * The same schema, except that its records at any depth drop unknown keys where they refused or kept them. Every check,
 * default and transform stays. Make the copy once, when a module is set up: it rebuilds the whole schema.
 */
export function loosen<Schema extends z.core.$ZodType>(schema: Schema): Schema {
  const { def } = (schema as z.core.$ZodType as z.core.$ZodTypes)._zod;
  // Merging definitions keeps their getters: a default is then made anew for each value that needs it.
  const rebuilt = (parts: object): Schema => z.clone(schema, mergeDefs(def, parts));
  switch (def.type) {
    case 'object':
      return rebuilt({
        shape: Object.fromEntries(Object.entries(def.shape).map(([key, field]) => [key, loosen(field)])),
        catchall: undefined,
      });
    case 'array':
      return rebuilt({ element: loosen(def.element) });
    case 'optional':
    case 'nullable':
    case 'default':
    case 'prefault':
    case 'readonly':
    case 'catch':
    case 'nonoptional':
      return rebuilt({ innerType: loosen(def.innerType) });
    case 'union':
      return rebuilt({ options: def.options.map(loosen) });
    case 'pipe':
      return rebuilt({ in: loosen(def.in), out: loosen(def.out) });
    case 'lazy': {
      // Not merged: the old definition may already remember the schema it yielded, which is the strict one.
      const { type, checks, error, getter } = def;
      const lazy: z.core.$ZodLazyDef = { type, checks, error, getter: () => loosen(getter()) };
      return z.clone(schema, lazy);
    }
    case 'record':
      return rebuilt({ valueType: loosen(def.valueType) });
    case 'tuple':
      return rebuilt({ items: def.items.map(loosen), rest: def.rest && loosen(def.rest) });
    case 'intersection':
      return rebuilt({ left: loosen(def.left), right: loosen(def.right) });
    default:
      return schema;
  }
}

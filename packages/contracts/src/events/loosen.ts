// Makes schemas accept unknown keys, so that older versions of the application can read data of newer ones.
import { z } from 'zod';

const { mergeDefs } = z.util;

/** Returns a copy of a schema that drops unknown keys at any depth. Each call rebuilds the whole schema, so keep the copy. */
export function loosen<Schema extends z.core.$ZodType>(schema: Schema): Schema {
  const { def } = (schema as z.core.$ZodType as z.core.$ZodTypes)._zod;
  // Zod's default values are getters, which create a new value for each parsed object. `mergeDefs` copies the getters. With `{
  // ...def }`, all objects would share one value.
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
      // `mergeDefs` can't be used here. It would also copy the strict schema that the old definition may have cached, and Zod
      // would use that copy.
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

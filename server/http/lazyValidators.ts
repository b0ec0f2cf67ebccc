import ajvCompiler, { type BuildCompilerFromPool } from '@fastify/ajv-compiler';

type Validator = ReturnType<ReturnType<BuildCompilerFromPool>>;

/** Compiles the schema of a route at its first request. Compiling all of them was the greater part of a start. */
export const buildLazyValidator: BuildCompilerFromPool = (sharedSchemas, options) => {
  const compile = ajvCompiler()(sharedSchemas, options);
  return (route) => {
    let compiled: Validator | undefined;
    const validate = ((data: unknown) => {
      compiled ??= compile(route);
      const isValid = compiled(data);
      validate.errors = compiled.errors;
      return isValid;
    }) as Validator;
    return validate;
  };
};

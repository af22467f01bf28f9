export { classes } from './classes.ts';
export { setThemeChoice, type ThemeChoice, useAppliedTheme, useThemeChoice } from './theme-choice.ts';

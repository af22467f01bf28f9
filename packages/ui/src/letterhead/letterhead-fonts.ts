// Loads the fonts for letterheads on screen, from the same files that the PDF embeds.
import signRegular from '@expo-google-fonts/ibm-plex-sans/400Regular/IBMPlexSans_400Regular.ttf';
import signBold from '@expo-google-fonts/ibm-plex-sans/700Bold/IBMPlexSans_700Bold.ttf';
import sansItalic from '@fontsource/hanken-grotesk/files/hanken-grotesk-latin-400-italic.woff';
import sansRegular from '@fontsource/hanken-grotesk/files/hanken-grotesk-latin-400-normal.woff';
import sansBoldItalic from '@fontsource/hanken-grotesk/files/hanken-grotesk-latin-700-italic.woff';
import sansBold from '@fontsource/hanken-grotesk/files/hanken-grotesk-latin-700-normal.woff';
import monoItalic from '@fontsource/ibm-plex-mono/files/ibm-plex-mono-latin-400-italic.woff';
import monoRegular from '@fontsource/ibm-plex-mono/files/ibm-plex-mono-latin-400-normal.woff';
import monoBoldItalic from '@fontsource/ibm-plex-mono/files/ibm-plex-mono-latin-700-italic.woff';
import monoBold from '@fontsource/ibm-plex-mono/files/ibm-plex-mono-latin-700-normal.woff';
import malayalamRegular from '@fontsource/manjari/files/manjari-malayalam-400-normal.woff';
import malayalamBold from '@fontsource/manjari/files/manjari-malayalam-700-normal.woff';
import serifItalic from '@fontsource/source-serif-4/files/source-serif-4-latin-400-italic.woff';
import serifRegular from '@fontsource/source-serif-4/files/source-serif-4-latin-400-normal.woff';
import serifBoldItalic from '@fontsource/source-serif-4/files/source-serif-4-latin-700-italic.woff';
import serifBold from '@fontsource/source-serif-4/files/source-serif-4-latin-700-normal.woff';
import { ALL_FACES, cssFont, type FaceKey, LETTERHEAD_FONT_FAMILY } from './screen-faces.ts';

const FILES: Readonly<Record<FaceKey, string>> = {
  'sans-regular': sansRegular,
  'sans-bold': sansBold,
  'sans-italic': sansItalic,
  'sans-bold-italic': sansBoldItalic,
  'serif-regular': serifRegular,
  'serif-bold': serifBold,
  'serif-italic': serifItalic,
  'serif-bold-italic': serifBoldItalic,
  'mono-regular': monoRegular,
  'mono-bold': monoBold,
  'mono-italic': monoItalic,
  'mono-bold-italic': monoBoldItalic,
  'malayalam-regular': malayalamRegular,
  'malayalam-bold': malayalamBold,
  'sign-regular': signRegular,
  'sign-bold': signBold,
};

const declared = new WeakMap<FontFaceSet, Map<FaceKey, FontFace[]>>();

/**
 * Adds the fonts with JavaScript, so that a font that failed to load can be tried again. The browser never retries a font in a
 * stylesheet.
 */
function declareFaces(fonts: FontFaceSet): void {
  const faces = declared.get(fonts) ?? new Map<FaceKey, FontFace[]>();
  declared.set(fonts, faces);
  for (const key of ALL_FACES) {
    const before = faces.get(key);
    if (before?.every(face => face.status !== 'error')) continue;
    for (const face of before ?? []) fonts.delete(face);

    const { family, weight, style } = LETTERHEAD_FONT_FAMILY[key];
    const faceOf = (file: string) => new FontFace(family, `url("${file}")`, { weight: String(weight), style, display: 'block' });
    // The browser prefers the font that was added last. So `signRegular` or `signBold` is added first, and is used only for
    // characters that the letterhead's font lacks.
    const files = new Set([weight === 700 ? signBold : signRegular, FILES[key]]);
    const now = Array.from(files, faceOf);
    for (const face of now) fonts.add(face);
    faces.set(key, now);
  }
}

/** Throws an error if any font fails to load. With another font, lines would break at other places than in the PDF. */
export async function loadLetterheadFonts(fonts: FontFaceSet = document.fonts): Promise<void> {
  declareFaces(fonts);
  await Promise.all(ALL_FACES.map(key => fonts.load(cssFont(key, 10))));
}

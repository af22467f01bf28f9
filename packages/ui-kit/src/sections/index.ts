export { RecordCard, type RecordCardProps } from './record-card.tsx';
export { SECTION_TITLE, Section, SectionCards, type SectionProps } from './section.tsx';
export { Surface, type SurfaceProps, type SurfaceTone } from './surface.tsx';

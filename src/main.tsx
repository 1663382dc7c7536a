import '@/ui/theme.css';

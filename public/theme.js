// The page is empty until the program has loaded: until then, too, it is as dark or bright as its user chose.
const theme = localStorage.getItem('theme')?.match(/dark|light/)?.[0];
if (theme) document.querySelector('meta[name="color-scheme"]').content = theme;
